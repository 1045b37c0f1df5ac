/*
 * Writes and reads numbers byte by byte with shifts, so the layout doesn't depend on the machine,
 * and turns bytes into Base64 and back. Fixed-width numbers go through PutLe and ReadLe; the
 * length of a text takes the shorter variable form. Ranges past the end and wrong characters
 * throw.
 */
#include "game/areagen/ByteBuffer.hpp"

void ByteWriter::PutLe(uint64_t value, int bytes) {
    for (int i = 0; i < bytes; ++i) Put(uint8_t(value >> (8 * i)));
}

// Seven bits per byte, lowest first; the high bit says that more follow. 300 becomes AC 02, and
// the largest value takes five bytes.
void ByteWriter::PutVariableUInt(uint32_t value) {
    for (; value >= 0x80; value >>= 7) Put(uint8_t(value | 0x80));
    Put(uint8_t(value));
}

// A missing text and an empty one both write a single 0. The length counts bytes, not characters.
void ByteWriter::PutString(std::optional<std::string_view> text) {
    PutVariableUInt(text ? uint32_t(text->size()) : 0);
    if (text) buf_.insert(buf_.end(), text->begin(), text->end());
}

void ByteWriter::PutBytes(const std::vector<uint8_t>& bytes, size_t offset, size_t length) {
    // Subtracting avoids the overflow that offset + length could have.
    if (offset > bytes.size() || length > bytes.size() - offset)
        throw std::out_of_range("bytes past the end");
    buf_.insert(buf_.end(), bytes.begin() + offset, bytes.begin() + offset + length);
}

uint64_t ByteReader::ReadLe(int bytes) {
    if (Left() < size_t(bytes)) throw std::runtime_error("the data ends too early");
    uint64_t value = 0;
    for (int i = 0; i < bytes; ++i) value |= uint64_t(stream_[anchor_++]) << (8 * i);
    return value;
}

static constexpr std::string_view base64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string ToBase64(const std::vector<uint8_t>& bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (size_t i = 0; i < bytes.size(); i += 3) {
        size_t left = std::min<size_t>(3, bytes.size() - i);
        uint32_t group = 0;
        for (size_t j = 0; j < 3; ++j) group = group << 8 | (j < left ? bytes[i + j] : 0u);
        // One byte left gives two characters and two '=': 4D becomes "TQ==".
        for (size_t j = 0; j < 4; ++j) text += j <= left ? base64[group >> (18 - 6 * j) & 63] : '=';
    }
    return text;
}

std::vector<uint8_t> FromBase64(std::string_view text) {
    static const std::array<int8_t, 256> values = [] {
        std::array<int8_t, 256> table;
        table.fill(-1);
        for (size_t i = 0; i < base64.size(); ++i) table[uint8_t(base64[i])] = int8_t(i);
        return table;
    }();
    if (text.size() % 4 != 0) throw std::runtime_error("no Base64: its length is no multiple of 4");
    size_t length = text.size();
    while (length > 0 && text.size() - length < 2 && text[length - 1] == '=') --length;
    std::vector<uint8_t> bytes;
    bytes.reserve(length * 3 / 4);
    uint32_t group = 0;
    for (size_t i = 0; i < length; ++i) {
        int value = values[uint8_t(text[i])];
        if (value < 0) throw std::runtime_error(str("no Base64: a wrong character at ", i));
        // group is never cleared: older bits move up, and the cast to a byte drops them. For
        // "TQ==" 19 and 16 give 1232, and 1232 >> 4 is 4D again.
        group = group << 6 | uint32_t(value);
        // A byte is complete with the second, third and fourth character of each group.
        if (i % 4 != 0) bytes.push_back(uint8_t(group >> (6 - 2 * (i % 4))));
    }
    return bytes;
}
