/*
 * Gathers bytes for output and takes numbers out of bytes again. The writer only appends to its
 * buffer; the reader moves anchor_ through a stream of its own, and its fixed-width reads mirror
 * the writer's. Values carry no tags, so both sides must follow the same order and widths.
 */
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Collects bytes, numbers with their low byte first.
class ByteWriter {
    std::vector<uint8_t> buf_;
    void PutLe(uint64_t value, int bytes);

  public:
    explicit ByteWriter(size_t capacity = 100) { buf_.reserve(capacity); }
    // Goes on after bytes that are already there; Length counts them too.
    explicit ByteWriter(std::vector<uint8_t> written) : buf_(std::move(written)) {}

    void Put(uint8_t byte) { buf_.push_back(byte); }
    void PutByte(uint8_t byte) { Put(byte); }
    void PutBool(bool value) { Put(value); }
    void PutUShortLe(uint16_t value) { PutLe(value, 2); }
    void PutUIntLe(uint32_t value) { PutLe(value, 4); }
    void PutULongLe(uint64_t value) { PutLe(value, 8); }
    void PutVariableUInt(uint32_t value);
    void PutString(std::optional<std::string_view> text);
    void PutBytes(const std::vector<uint8_t>& bytes) { buf_.insert(buf_.end(), bytes.begin(), bytes.end()); }
    void PutBytes(const std::vector<uint8_t>& bytes, size_t offset, size_t length);

    // A view of the buffer, not a copy: a later Put may move the storage under pointers into it.
    const std::vector<uint8_t>& ToBytes() const { return buf_; }
    size_t Length() const { return buf_.size(); }
};

/// Reading past the end throws std::runtime_error.
class ByteReader {
    std::vector<uint8_t> stream_;
    // Never passes the end, as ReadLe checks first; otherwise Left would wrap around.
    size_t anchor_ = 0;
    uint64_t ReadLe(int bytes);

  public:
    explicit ByteReader(std::vector<uint8_t> bytes) : stream_(std::move(bytes)) {}
    uint8_t ReadByte() { return uint8_t(ReadLe(1)); }
    uint16_t ReadUShortLe() { return uint16_t(ReadLe(2)); }
    uint32_t ReadUIntLe() { return uint32_t(ReadLe(4)); }
    uint64_t ReadULongLe() { return ReadLe(8); }
    size_t Left() const { return stream_.size() - anchor_; }
};

std::string ToBase64(const std::vector<uint8_t>& bytes);
/// Throws std::runtime_error for what is no Base64.
std::vector<uint8_t> FromBase64(std::string_view text);
