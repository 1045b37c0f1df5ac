#pragma once
#include <vorbis/vorbisfile.h>

#include <string>

/// A compressed piece, unpacked bit by bit.
class Music {
  public:
    explicit Music(const std::string& file) : good_(ov_fopen(file.c_str(), &file_) == 0) {}
    ~Music() {
        if (good_) ov_clear(&file_);
    }
    Music(const Music&) = delete;
    Music& operator=(const Music&) = delete;

    bool good() const { return good_; }
    int rate() { return int(ov_info(&file_, -1)->rate); }
    int channels() { return ov_info(&file_, -1)->channels; }
    float length() { return float(ov_time_total(&file_, -1)); }
    void seek(double seconds) { ov_time_seek(&file_, seconds); }
    /// Answers the number of frames, 0 at the end.
    size_t read(int16_t* to, size_t frames) {
        int section = 0, width = channels() * 2;
        long n = ov_read(&file_, reinterpret_cast<char*>(to), int(frames) * width, 0, 2, 1, &section);
        return n > 0 ? size_t(n) / size_t(width) : 0;
    }

  private:
    OggVorbis_File file_{};
    bool good_;
};
