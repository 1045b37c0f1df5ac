#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/draw/Texture.hpp"
#include "game/base/BeanContainer.hpp"

/// Pictures from the web ("https://…") and from the resources ("res://…"). Those from the web are kept in
/// files for a day.
class ImageLoaderService : public Object {
  public:
    int maxMemoryCacheCount = 50, maxFileCacheCount = 128;
    int cacheLife = 86400;  // seconds

    bool Initialize();
    /// None when there is no such picture.
    Routine<Ref<Texture>> LoadTexture(std::string url);

    struct ImageFileCacheMeta {
        std::string url, file;  // the file's name in the cache folder
        int64_t time = 0;       // when it was written
        void fields(rec::Fields& v);
    };

  private:
    struct CachedImage {
        std::string url;
        Ref<Texture> texture;
    };
    static Routine<std::string> LoadImageFromWeb(std::string url);
    Ref<Texture> FindInFileCache(const std::string& url);
    void CacheInMemory(const std::string& url, const Ref<Texture>& texture);
    void CacheInFile(const std::string& url, const std::string& bytes);
    void PackFileCache();
    void LoadMeta();
    void SaveMeta() const;

    std::map<std::string, ImageFileCacheMeta> fileCacheMeta;  // by address
    std::vector<CachedImage> cache;                           // the oldest first
    bool isReady = false;
};
