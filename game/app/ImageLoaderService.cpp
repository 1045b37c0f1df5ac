#include "game/app/ImageLoaderService.hpp"

#include "engine/core/Files.hpp"
#include "engine/core/Log.hpp"
#include "engine/core/Random.hpp"
#include "engine/net/Http.hpp"
#include "game/base/NetResult.hpp"
#include "game/base/PersistenceUtil.hpp"

BEAN(Service, ImageLoaderService);

namespace {
std::string dbFilePath() { return Files::data + "/imageCache.db"; }
std::string cacheRoot() { return Files::data + "/ImageCache/"; }

/// 8-4-4-4-12 small hex digits.
std::string newName() {
    std::string name;
    for (int i = 0; i < 36; ++i)
        name += i == 8 || i == 13 || i == 18 || i == 23 ? '-' : "0123456789abcdef"[Random::range(0, 16)];
    return name;
}
/// The index may be damaged: no other name leads to a file.
bool isName(const std::string& name) {
    for (size_t i = 0; i < name.size(); ++i) {
        const bool line = i == 8 || i == 13 || i == 18 || i == 23;
        if (line ? name[i] != '-' : !std::strchr("0123456789abcdef", name[i])) return false;
    }
    return name.size() == 36;
}
}  // namespace

void ImageLoaderService::ImageFileCacheMeta::fields(rec::Fields& v) {
    v("url", url)("file", file)("time", time);
}

bool ImageLoaderService::Initialize() {
    if (isReady) return true;
    LoadMeta();
    if (!Files::makeFolder(cacheRoot())) log::info("no pictures from the web can be kept");
    return isReady = true;
}

Routine<Ref<Texture>> ImageLoaderService::LoadTexture(std::string url) {
    const bool resource = url.find("res://") != url.npos;
    const bool web = !resource && (url.find("http://") != url.npos || url.find("https://") != url.npos);
    if (!resource && !web) {
        log::info("not a vaild url");
        co_return nullptr;
    }
    for (const CachedImage& known : cache)
        if (known.url == url) co_return known.texture;
    if (Ref<Texture> texture = FindInFileCache(url)) {
        CacheInMemory(url, texture);
        co_return texture;
    }
    std::string bytes;
    if (web) {
        bytes = co_await LoadImageFromWeb(url);
    } else {
        bytes = PersistenceUtil::ReadBinaryResource(url.substr(url.find("res://") + 6)).value_or("");
    }
    if (bytes.empty()) {
        log::info("request failed: " + url);
        co_return nullptr;
    }
    Ref<Texture> texture = Texture::decode(bytes);
    if (!texture) {
        log::info("can not read image: " + url);
        co_return nullptr;
    }
    CacheInMemory(url, texture);
    if (web) CacheInFile(url, bytes);
    co_return texture;
}

Routine<std::string> ImageLoaderService::LoadImageFromWeb(std::string url) {
    HttpResponse answer = co_await Http::send({.url = url});
    if (!answer.answered()) log::info("no answer: " + answer.error);
    co_return NetResult::IsSuccess(answer.status) ? answer.body : "";
}

Ref<Texture> ImageLoaderService::FindInFileCache(const std::string& url) {
    auto known = fileCacheMeta.find(url);
    if (known == fileCacheMeta.end() || Time::unixNow() > double(known->second.time + cacheLife))
        return nullptr;
    auto bytes = PersistenceUtil::ReadBinaryFile(cacheRoot() + known->second.file);
    if (!bytes) {
        log::error("invalid file!");
        return nullptr;
    }
    Ref<Texture> texture = Texture::decode(*bytes);
    if (texture) return texture;
    fileCacheMeta.erase(known);
    log::error("dirty file!");
    return nullptr;
}

void ImageLoaderService::CacheInMemory(const std::string& url, const Ref<Texture>& texture) {
    if (int(cache.size()) > maxMemoryCacheCount) cache.erase(cache.begin());
    cache.push_back({url, texture});
}

void ImageLoaderService::CacheInFile(const std::string& url, const std::string& bytes) {
    ImageFileCacheMeta& entry = fileCacheMeta[url];
    if (entry.file.empty()) entry.file = newName();
    entry.url = url;
    entry.time = int64_t(Time::unixNow());
    if (!PersistenceUtil::WriteBinaryFile(cacheRoot() + entry.file, bytes))
        return log::info("Can not cache image!");
    PackFileCache();
    SaveMeta();
}

void ImageLoaderService::PackFileCache() {
    while (int(fileCacheMeta.size()) > maxFileCacheCount) {
        auto oldest =
            std::min_element(fileCacheMeta.begin(), fileCacheMeta.end(),
                             [](const auto& a, const auto& b) { return a.second.time < b.second.time; });
        PersistenceUtil::DeleteFile(cacheRoot() + oldest->second.file);
        fileCacheMeta.erase(oldest);
    }
}

/// Without a sound index nobody knows the files.
void ImageLoaderService::LoadMeta() {
    std::vector<ImageFileCacheMeta> entries;
    const std::string text = PersistenceUtil::LoadTextFile(dbFilePath());
    try {
        if (!text.empty()) rec::fromJson(text, entries);
    } catch (const std::exception& e) {
        log::error(e.what());
        entries.clear();
    }
    if (entries.empty() && text != "[]") Files::remove(cacheRoot());
    for (const ImageFileCacheMeta& entry : entries)
        if (isName(entry.file)) fileCacheMeta.emplace(entry.url, entry);
}

void ImageLoaderService::SaveMeta() const {
    std::vector<ImageFileCacheMeta> entries;
    for (const auto& [url, entry] : fileCacheMeta) entries.push_back(entry);
    PersistenceUtil::SaveTextFile(dbFilePath(), rec::toJson(entries));
}
