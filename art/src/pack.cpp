#include "pack.hpp"
#include "sheet.hpp"
#include <algorithm>
#include <cstring>
#include <fstream>
#include <iostream>

namespace {

class Packer {
public:
    explicit Packer(const std::map<std::string, std::vector<Frame>>& sheets) {
        for (const auto& [sheet, all] : sheets)
            for (const Frame& f : all) sorted.push_back({&f, &sheet});
        std::sort(sorted.begin(), sorted.end(), [](const Named& a, const Named& b) { return a.frame->name < b.frame->name; });
        for (const Named& n : sorted) {
            const Frame& f = *n.frame;
            numbers[f.name] = uint32_t(frames.size());
            frames.push_back({text(f.name), text(*n.sheet), text(f.event), place(f.image), uint16_t(f.image.w), uint16_t(f.image.h),
                              {int16_t(f.pivotX), int16_t(f.pivotY)}, uint16_t(f.ms), uint16_t(f.slice), n.sheet->starts_with("picture/"),
                              f.tile});
        }
    }

    void add(const Anchors& a) {
        anchors.push_back({text(a.name), point(a.body), point(a.balloon), point(a.spawn), point(a.melee), uint32_t(shots.size()),
                           uint32_t(a.shots.size())});
        for (const Pt& p : a.shots) shots.push_back(point(p));
    }

    void add(const Ground& g) {
        grounds.push_back({text(g.name), text(g.layer), text(g.under), uint32_t(g.code), std::strcmp(g.collider, "None") != 0, g.output(),
                           uint32_t(g.ms), uint32_t(rules.size()), uint32_t(g.rules.size())});
        for (const TileRule& r : g.rules) {
            rules.push_back({uint32_t(near.size()), uint32_t(r.near.size()), uint32_t(pictures.size()), uint32_t(r.sprites.size())});
            for (const TileRule::Near& n : r.near) near.push_back({int8_t(n.x), int8_t(n.y), int8_t(n.same ? 1 : 2)});
            for (const std::string& s : r.sprites) pictures.push_back(numbers.at(s));
        }
    }

    bool write(const std::string& file) {
        if (colours.size() > 256) {
            std::cerr << "more than 256 colours: " << colours.size() << "\n";
            return false;
        }
        std::string out(sizeof(pack::Head), '\0');
        auto put = [&](const auto& all) {
            out.resize((out.size() + 3) / 4 * 4);
            pack::Part part{uint32_t(out.size()), uint32_t(all.size())};
            out.append(reinterpret_cast<const char*>(all.data()), all.size() * sizeof(all[0]));
            return part;
        };
        pack::Head head{.colours = put(colours), .pixels = put(pixels), .texts = put(texts), .frames = put(frames),
                        .anchors = put(anchors), .shots = put(shots), .grounds = put(grounds), .rules = put(rules),
                        .near = put(near), .pictures = put(pictures)};
        std::memcpy(out.data(), &head, sizeof head);
        std::ofstream stream(file, std::ios::binary);
        stream << out;
        return bool(stream);
    }

private:
    struct Named {
        const Frame* frame;
        const std::string* sheet;
    };

    pack::Text text(const std::string& s) {
        auto [old, fresh] = known.try_emplace(s, uint32_t(texts.size()));
        if (fresh) texts += s;
        return {old->second, uint32_t(s.size())};
    }
    static pack::Point point(Pt p) { return {int16_t(p.x), int16_t(p.y)}; }

    uint8_t colour(Rgba p) {
        if (!p.a) p = {};
        uint32_t value = 0;
        std::memcpy(&value, &p, 4);
        auto [old, fresh] = numberOf.try_emplace(value, colours.size());
        if (fresh) colours.push_back(value);
        return uint8_t(old->second);
    }
    uint32_t place(const Image& image) {   // equal pictures share a place
        std::string bytes;
        for (Rgba p : image.px) bytes += char(colour(p));
        auto [old, fresh] = places.try_emplace(bytes, uint32_t(pixels.size()));
        if (fresh) pixels += bytes;
        return old->second;
    }

    std::vector<Named> sorted;
    std::map<std::string, uint32_t> known, numbers, places;
    std::map<uint32_t, size_t> numberOf;
    std::vector<uint32_t> colours, pictures;
    std::string pixels, texts;
    std::vector<pack::Frame> frames;
    std::vector<pack::Anchors> anchors;
    std::vector<pack::Point> shots;
    std::vector<pack::Ground> grounds;
    std::vector<pack::Rule> rules;
    std::vector<pack::Near> near;
};

}   // namespace

bool Book::writePack(const std::string& folder) const {
    Packer packer(content);
    for (const Anchors& a : points) packer.add(a);
    for (const Ground& g : grounds) packer.add(g);
    return packer.write(folder + "/pictures.pack");
}
