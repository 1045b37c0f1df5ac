#include <jpeglib.h>
#include <png.h>

#include <csetjmp>

#include "engine/draw/Texture.hpp"

namespace {
constexpr unsigned largest = 4096;

/// RGBA, the upper row first.
struct Pixels {
    unsigned width = 0, height = 0;
    std::vector<uint8_t> bytes;

    bool open(unsigned w, unsigned h) {
        if (w == 0 || h == 0 || w > largest || h > largest) return false;
        width = w;
        height = h;
        bytes.resize(size_t(w) * h * 4);
        return true;
    }
};

bool readPng(std::string_view file, Pixels& pixels) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    bool read = png_image_begin_read_from_memory(&image, file.data(), file.size()) != 0;
    image.format = PNG_FORMAT_RGBA;
    read = read && pixels.open(image.width, image.height) &&
           png_image_finish_read(&image, nullptr, pixels.bytes.data(), 0, nullptr) != 0;
    png_image_free(&image);
    return read;
}

/// The library leaves by a long jump when it meets a fault.
struct JpegFault {
    jpeg_error_mgr manager;
    std::jmp_buf back;
};

bool readJpeg(std::string_view file, Pixels& pixels) {
    jpeg_decompress_struct jpeg;
    JpegFault fault;
    jpeg.err = jpeg_std_error(&fault.manager);
    fault.manager.error_exit = [](j_common_ptr j) {
        std::longjmp(reinterpret_cast<JpegFault*>(j->err)->back, 1);
    };
    fault.manager.output_message = [](j_common_ptr) {};
    bool read = false;
    jpeg_create_decompress(&jpeg);
    if (setjmp(fault.back) == 0) {
        jpeg_mem_src(&jpeg, reinterpret_cast<const uint8_t*>(file.data()), file.size());
        jpeg_read_header(&jpeg, TRUE);
        jpeg.out_color_space = JCS_EXT_RGBA;
        if (pixels.open(jpeg.image_width, jpeg.image_height)) {
            jpeg_start_decompress(&jpeg);
            while (jpeg.output_scanline < jpeg.output_height) {
                uint8_t* row = &pixels.bytes[size_t(jpeg.output_scanline) * pixels.width * 4];
                jpeg_read_scanlines(&jpeg, &row, 1);
            }
            read = true;
        }
    }
    jpeg_destroy_decompress(&jpeg);
    return read;
}
}  // namespace

Ref<Texture> Texture::decode(std::string_view file) {
    Pixels pixels;
    if (!(file.starts_with("\xFF\xD8") ? readJpeg(file, pixels) : readPng(file, pixels))) return nullptr;
    auto texture = make<Texture>(int(pixels.width), int(pixels.height));
    for (unsigned y = 0; y < pixels.height; ++y)
        std::memcpy(&texture->pixels_[size_t(pixels.height - 1 - y) * pixels.width],
                    &pixels.bytes[size_t(y) * pixels.width * 4], size_t(pixels.width) * 4);
    return texture;
}
