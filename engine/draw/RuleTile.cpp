/*
 * Makes tiles from the packed pictures, by name. find looks among the tiles it has already made,
 * then among the grounds, whose rules are copied from the pack, and at last among the plain
 * pictures, for which a tile with a single rule is built.
 */
#include "engine/draw/RuleTile.hpp"

#include "engine/draw/Pictures.hpp"

static Ref<RuleTile> ground(const pack::Ground& g) {
    Pictures& p = Pictures::all();
    Ref<RuleTile> tile = make<RuleTile>();
    tile->name = p.text(g.name);
    tile->layer = p.text(g.layer);
    tile->under = p.text(g.under);
    tile->code = int(g.code);
    tile->blocks = g.blocks;
    tile->output = g.output == 2   ? TileOutput::Animation
                   : g.output == 1 ? TileOutput::Random
                                   : TileOutput::Single;
    tile->ms = int(g.ms);
    // A ground stores only where its rules start and how many there are; each rule points to its
    // neighbours and pictures in the same way.
    for (const pack::Rule& r : p.rules.subspan(g.rules, g.ruleCount)) {
        TileRule& rule = tile->rules.emplace_back();
        for (const pack::Near& n : p.near.subspan(r.near, r.nearCount))
            rule.near.push_back({n.x, n.y, uint8_t(n.is)});
        for (uint32_t number : p.pictures.subspan(r.pictures, r.pictureCount))
            rule.sprites.push_back(p.sprite(int(number)));
    }
    return tile;
}

/// A picture by its name, or one that moves by the name of its clip.
static Ref<RuleTile> picture(std::string_view name) {
    std::vector<Ref<Sprite>> sprites;
    if (Ref<Sprite> one = Sprites::find(name)) {
        sprites = {one};
    } else {
        // Only those directly below the name count: for "fire", "fire/1" is taken and
        // "fire/blue/1" is not.
        for (const Ref<Sprite>& s : Sprites::under(name))
            if (s->name.find('/', name.size() + 1) == std::string::npos) sprites.push_back(s);
    }
    if (sprites.empty()) return nullptr;
    Ref<RuleTile> tile = make<RuleTile>();
    tile->name = name;
    // The first picture decides: several with a time per picture are an animation, several without
    // one are variants chosen at random.
    tile->ms = sprites[0]->ms;
    tile->output = sprites.size() == 1 ? TileOutput::Single
                   : tile->ms > 0      ? TileOutput::Animation
                                       : TileOutput::Random;
    // One rule with no neighbours to check holds all the pictures.
    tile->rules = {{{}, sprites}};
    return tile;
}

Ref<RuleTile> RuleTile::find(std::string_view name) {
    static auto& known = *new std::map<std::string, Ref<RuleTile>, std::less<>>;
    if (auto old = known.find(name); old != known.end()) return old->second;
    Pictures& p = Pictures::all();
    Ref<RuleTile> found;
    for (const pack::Ground& g : p.grounds)
        if (p.text(g.name) == name) found = ground(g);
    // A ground goes before a picture of the same name.
    if (!found) found = picture(name);
    // Unknown names aren't kept, so they are searched for again and give null each time.
    if (found) known[std::string(name)] = found;
    return found;
}
