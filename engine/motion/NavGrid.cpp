#include "engine/motion/NavGrid.hpp"

#include "engine/motion/NavField.hpp"

namespace {

constexpr float obstacleGap = 0.02f;  // units may touch an obstacle, but not stand in it
constexpr size_t maxFields = 48;
constexpr size_t lookAhead = 12;  // cells
constexpr size_t longestWay = 64;

NavCells cells;
std::vector<std::unique_ptr<NavField>> fields;
uint64_t uses = 0;

/// Which cells hang together, for one kind of walker: who can't reach a goal goes to the nearest place in
/// reach.
struct Regions {
    Walker who;
    uint32_t version = 0;
    std::vector<int> region;
    std::map<std::pair<int, int>, int> nearest;  // by region and goal

    void find() {
        version = cells.version;
        region.assign(cells.area.size(), 0);
        nearest.clear();
        int last = 0;
        std::vector<int> open;
        for (int i = 0; i < int(region.size()); ++i) {
            if (region[size_t(i)] || !cells.free(i, who)) continue;
            region[size_t(i)] = ++last;
            open.push_back(i);
            while (!open.empty()) {
                int at = open.back();
                open.pop_back();
                for (int to : {at + 1, at - 1, at + cells.width, at - cells.width}) {
                    if (region[size_t(to)] || !cells.free(to, who)) continue;
                    region[size_t(to)] = last;
                    open.push_back(to);
                }
            }
        }
    }
    int nearestTo(int goal, int from) {
        int wanted = region[size_t(from)];
        if (region[size_t(goal)] == wanted) return goal;
        auto [found, fresh] = nearest.try_emplace({wanted, goal}, from);
        if (!fresh) return found->second;
        Vec2 to = cells.cell(goal).center();
        float best = INFINITY;
        for (int i = 0; i < int(region.size()); ++i) {
            if (region[size_t(i)] != wanted) continue;
            float distance = (cells.cell(i).center() - to).length2();
            if (distance >= best) continue;
            best = distance;
            found->second = i;
        }
        return found->second;
    }
};

Regions& regionsOf(Walker who) {
    static std::vector<std::unique_ptr<Regions>> all;
    for (auto& r : all) {
        if (r->who != who) continue;
        if (r->version != cells.version) r->find();
        return *r;
    }
    all.push_back(std::make_unique<Regions>());
    all.back()->who = who;
    all.back()->find();
    return *all.back();
}

NavField& fieldTo(int goal, Walker who) {
    NavField* oldest = nullptr;
    for (auto& f : fields) {
        if (f->version == cells.version && f->goal == goal && f->who == who) {
            f->lastUsed = ++uses;
            return *f;
        }
        if (!oldest || f->version != cells.version || f->lastUsed < oldest->lastUsed) oldest = f.get();
    }
    if (!oldest || (oldest->version == cells.version && fields.size() < maxFields)) {
        fields.push_back(std::make_unique<NavField>());
        oldest = fields.back().get();
    }
    oldest->start(cells, goal, who);
    oldest->lastUsed = ++uses;
    return *oldest;
}

float lengthOf(int step) { return step == 1 || step == -1 || std::abs(step) == cells.width ? 10 : 14; }

/// The goal moved on: one follows it on the old way unless another one is clearly shorter. Else a unit
/// between two doors couldn't make up its mind.
bool extend(NavWay& way, NavField& field, int start) {
    if (way.version != cells.version || way.cells.empty() || way.cells.back() != way.goal) return false;
    constexpr float clearly = 0.85f;
    float old = 10 * (cells.cell(way.cells[way.at]).center() - cells.cell(start).center()).length();
    for (size_t i = way.at + 1; i < way.cells.size(); ++i) old += lengthOf(way.cells[i] - way.cells[i - 1]);
    int added = field.distance(cells, way.goal);
    if (added < 0 || added > 50 || float(field.distance(cells, start)) < clearly * (old + float(added)))
        return false;
    way.cells.erase(way.cells.begin(), way.cells.begin() + long(way.at));
    way.at = 0;
    for (int i = way.goal; i != field.goal;) way.cells.push_back(i = field.towardsGoal(i));
    way.goal = field.goal;
    return true;
}

bool plan(NavWay& way, int start, int goal, Walker who) {
    NavField& field = fieldTo(goal, who);
    if (field.distance(cells, start) < 0) return false;
    if (way.goal != goal && extend(way, field, start)) return true;
    way.cells.clear();
    way.at = 0;
    way.goal = goal;
    way.version = cells.version;
    for (int i = start; i != goal && way.cells.size() < longestWay;)
        way.cells.push_back(i = field.towardsGoal(i));
    return !way.cells.empty();
}

/// The point of a free cell that is nearest to p and keeps its distance from the walls around the cell.
Vec2 pointInCell(int i, Vec2 p, Walker who, float radius) {
    Vec2 low = cells.cell(i).center() - Vec2{0.5f, 0.5f}, high = low + Vec2{1, 1};
    auto gap = [&](int neighbour) {
        return cells.wall(neighbour, who) ? radius : cells.free(neighbour, who) ? 0 : obstacleGap;
    };
    float left = low.x + gap(i - 1), right = high.x - gap(i + 1);
    float bottom = low.y + gap(i - cells.width), top = high.y - gap(i + cells.width);
    if (left > right) left = right = (left + right) / 2;
    if (bottom > top) bottom = top = (bottom + top) / 2;
    // Just inside, so that the point belongs to this cell.
    Vec2 q{std::clamp(p.x, left, std::max(left, std::min(right, high.x - 1e-3f))),
           std::clamp(p.y, bottom, std::max(bottom, std::min(top, high.y - 1e-3f)))};
    // A wall that only touches the cell's corner
    for (int dx : {-1, 1})
        for (int dy : {-1, 1}) {
            if (!cells.wall(i + dx + dy * cells.width, who)) continue;
            Vec2 corner{dx < 0 ? low.x : high.x, dy < 0 ? low.y : high.y}, away = q - corner;
            float distance = away.length();
            if (distance >= radius) continue;
            Vec2 out = distance > 1e-4f ? away / distance : Vec2{float(-dx), float(-dy)}.normalized();
            q = corner + out * radius;
        }
    return q;
}

/// Somebody in one cell is in the other after two steps at most.
bool isBeside(int from, int to, Walker who) {
    for (int step : {0, 1, -1, cells.width, -cells.width}) {
        if (!cells.free(from + step, who)) continue;
        const int rest = std::abs(to - from - step);
        if (rest == 0 || rest == 1 || rest == cells.width) return true;
    }
    return false;
}

bool inGrid(Vec2 p) {
    return p.x >= float(cells.lowest.x) && p.y >= float(cells.lowest.y) &&
           p.x < float(cells.lowest.x + cells.width) && p.y < float(cells.lowest.y + cells.height);
}

/// Into the grid, so that a cell can be looked for from there.
Vec2 clampToGrid(Vec2 p) {
    return {std::clamp(p.x, float(cells.lowest.x) + 1, float(cells.lowest.x + cells.width) - 1.01f),
            std::clamp(p.y, float(cells.lowest.y) + 1, float(cells.lowest.y + cells.height) - 1.01f)};
}

}  // namespace

uint8_t NavArea::named(std::string_view name) {
    return name == "Walkable" ? Walkable : name == "Deck" ? Deck : name == "Sea" ? Sea : 0;
}

// --- Cells

void NavGrid::build(Cell lowest, int width, int height) {
    constexpr int most = 4096;
    if (width < 1 || height < 1 || width > most || height > most) return clear();
    cells.lowest = {lowest.x - 1, lowest.y - 1};
    cells.width = width + 2;
    cells.height = height + 2;
    cells.area.assign(size_t(cells.width * cells.height), 0);
    cells.obstacles.assign(cells.area.size(), 0);
    cells.built = ++cells.version;
}
void NavGrid::clear() {
    cells.width = cells.height = 0;
    cells.area.clear();
    cells.obstacles.clear();
    cells.built = ++cells.version;
    fields.clear();
}
bool NavGrid::exists() { return cells.width > 0; }
uint32_t NavGrid::version() { return cells.version; }
uint32_t NavGrid::built() { return cells.built; }

void NavGrid::setArea(Cell cell, uint8_t area) {
    int i = exists() ? cells.index(cell) : 0;
    if (i == 0 || cells.area[size_t(i)] == area) return;
    cells.area[size_t(i)] = area;
    ++cells.version;
}
void NavGrid::addObstacle(Cell cell, int count) {
    int i = exists() ? cells.index(cell) : 0;
    if (i == 0 || count == 0) return;
    int16_t& now = cells.obstacles[size_t(i)];
    bool before = now != 0;
    now = int16_t(now + count);
    if (before != (now != 0)) ++cells.version;
}
bool NavGrid::canStand(Cell cell, Walker who) { return exists() && cells.free(cells.index(cell), who); }

// --- Ways

Vec2 NavGrid::nearestFree(Vec2 p, Walker who, float radius, const Vec2* from) {
    if (!exists()) return p;
    p = clampToGrid(p);
    Cell center = Cell::at(p);
    int middle = cells.index(center);
    if (cells.free(middle, who)) return pointInCell(middle, p, who, radius);

    bool near = from && (*from - p).length2() < 2;
    const int start = near ? cells.index(Cell::at(*from)) : 0;
    Vec2 best = p, bestSeen = p;
    float distance = INFINITY, distanceSeen = INFINITY;
    for (int ring = 1; ring < std::max(cells.width, cells.height); ++ring) {
        if (float(ring - 1) > distance && (!near || ring > 2)) break;
        for (int y = -ring; y <= ring; ++y)
            for (int x = -ring; x <= ring; x += std::abs(y) == ring ? 1 : 2 * ring) {
                int i = cells.index({center.x + x, center.y + y});
                if (!cells.free(i, who)) continue;
                Vec2 q = pointInCell(i, p, who, radius);
                float d = (q - p).length();
                if (d < distance && (!near || isBeside(start, i, who))) distance = d, best = q;
                if (near && d < distanceSeen && sees(*from, q, who, radius)) distanceSeen = d, bestSeen = q;
            }
    }
    // Who brushes against a corner goes around it; else one stays on this side.
    constexpr float brush = 0.45f;
    return distanceSeen < INFINITY && distance > std::min(brush, distanceSeen - 0.05f) ? bestSeen : best;
}

/// From its resting place towards what is in the way, not to what is free behind a corner.
static Vec2 leaning(Vec2 rest, Vec2 way, Walker who, float radius) {
    constexpr float lean = 0.15f;
    const float touch = radius + 0.05f;
    for (const Vec2 side : {way.normalized(), Vec2{way.x, 0}.normalized(), Vec2{0, way.y}.normalized()})
        if (!NavGrid::canStand(Cell::at(rest + side * touch), who)) return rest + side * lean;
    return rest;
}

/// No thumb steers quite straight.
static Vec2 straightened(Vec2 way) {
    constexpr float aslant = 0.36f;
    if (std::abs(way.x) < aslant * std::abs(way.y)) return {0, way.y};
    if (std::abs(way.y) < aslant * std::abs(way.x)) return {way.x, 0};
    return way;
}

/// How far somebody is led aside, round a corner of his cell: as far as from its middle. Where only one side
/// is free beside a straight way he has no choice, and it may be as far as from anywhere in the cell.
static float longestDetour(int cell, Vec2 way, Walker who, float radius) {
    const int side = way.x == 0 ? 1 : way.y == 0 ? cells.width : 0;
    const bool hasChoice = cells.free(cell + side, who) && cells.free(cell - side, who);
    return (hasChoice ? 0.5f : 1) + radius + 0.05f;
}

Vec2 NavGrid::ahead(Vec2 from, Vec2 way, Walker who, float radius) {
    if (!canStand(Cell::at(from), who) || sees(from, from + way, who, radius)) return from + way;
    way = straightened(way);
    const int start = cells.index(Cell::at(from));
    const Vec2 goal = clampToGrid(from + way);
    Vec2 best = from, behind = from;
    float distance = INFINITY, detour = longestDetour(start, way, who, radius);
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) {
            const int i = start + x + y * cells.width;
            if (!cells.free(i, who) || !isBeside(start, i, who)) continue;
            const Vec2 q = pointInCell(i, goal, who, radius);
            const bool isStraight = sees(from, q, who, radius);
            // Around a corner only where one brushes against it
            const float d = (q - goal).length() + (isStraight ? 0 : 0.05f);
            if (d < distance) distance = d, best = q;
            if (d < detour && !isStraight) detour = d, behind = q;
        }
    constexpr float shortest = 0.12f;
    if ((best - from).length() < shortest) best = behind;  // nothing else leads on
    const Vec2 rest = pointInCell(start, goal, who, radius), on = best - from;
    const bool staysHere = best == rest && on.dot(way) < 0.3f * on.length() * way.length();
    return on.length() < shortest || staysHere ? leaning(rest, way, who, radius) : best;
}

bool NavGrid::sees(Vec2 from, Vec2 to, Walker who, float radius) {
    if (!exists() || !inGrid(from) || !inGrid(to)) return false;
    // Column by column along the longer direction u, the strip covers a stretch of the other direction v.
    bool steep = std::abs(to.y - from.y) > std::abs(to.x - from.x);
    auto turn = [&](Vec2 p) { return steep ? Vec2{p.y, p.x} : p; };
    Vec2 a = turn(from), b = turn(to);
    if (a.x > b.x) std::swap(a, b);
    float slope = b.x - a.x > 1e-5f ? (b.y - a.y) / (b.x - a.x) : 0;
    float half = std::max(0.0f, radius - obstacleGap) * std::sqrt(1 + slope * slope);
    for (int column = int(std::floor(a.x)); float(column) <= b.x; ++column) {
        float start = a.y + slope * (std::max(float(column), a.x) - a.x);
        float end = a.y + slope * (std::min(float(column + 1), b.x) - a.x);
        auto [low, high] = std::minmax(start, end);
        for (int row = int(std::floor(low - half)); float(row) <= high + half; ++row) {
            int i = cells.index(steep ? Cell{row, column} : Cell{column, row});
            if (cells.wall(i, who)) return false;
            if (cells.free(i, who)) continue;
            if (float(row + 1) > low && float(row) < high) return false;
            // Along its very edge one would end at its corner.
            const float edge = low < float(row + 1) ? float(row) : float(row + 1);
            if (high - low < 1e-4f && std::abs(low - edge) < obstacleGap / 2) return false;
        }
    }
    return true;
}

Vec2 NavGrid::next(NavWay& way, Vec2 from, Vec2 goal, Walker who, float radius) {
    if (!exists()) return from;
    int start = cells.index(Cell::at(from));
    if (!cells.free(start, who)) return nearestFree(from, who, radius);
    Vec2 end = nearestFree(goal, who, radius, &from);
    if (sees(from, end, who, radius)) return end;

    int last = cells.index(Cell::at(end));
    int reachable = regionsOf(who).nearestTo(last, start);
    if (reachable != last) {
        reachable = regionsOf(who).nearestTo(cells.index(Cell::at(clampToGrid(goal))), start);
        last = reachable;
        end = pointInCell(last, goal, who, radius);
        if (sees(from, end, who, radius)) return end;
    }
    if (last == start) return end;
    bool fresh = way.version != cells.version || way.goal != last;
    for (int attempt = 0; attempt < 2; ++attempt, fresh = true) {
        if (fresh && !plan(way, start, last, who)) return from;
        size_t farthest = std::min(way.at + lookAhead, way.cells.size() - 1);
        size_t nearest = way.at > lookAhead ? way.at - lookAhead : 0;
        for (size_t i = farthest + 1; i-- > nearest;) {
            Vec2 p = way.cells[i] == last ? end : cells.cell(way.cells[i]).center();
            if (!sees(from, p, who, radius)) continue;
            way.at = i;
            // The end of a long way: it goes on behind it.
            if (i + 1 == way.cells.size() && way.cells[i] != last) way.version = 0;
            return p;
        }
    }
    return cells.cell(way.cells[0]).center();
}

float NavGrid::distance(Cell from, Cell goal, Walker who) {
    if (!canStand(from, who) || !canStand(goal, who)) return -1;
    return float(fieldTo(cells.index(goal), who).distance(cells, cells.index(from))) / 10;
}

// --- Walls

NavStep NavGrid::move(Vec2 from, Vec2 to, Walker who, float radius, float body) {
    NavStep step{to};
    if (!exists() || !canStand(Cell::at(from), who)) return step;
    float reach = std::max(radius, body);
    for (int round = 0; round < 3; ++round) {
        bool moved = false;
        Vec2& p = step.position;
        Cell low = Cell::at(p - Vec2{reach, reach}), high = Cell::at(p + Vec2{reach, reach});
        for (int y = low.y; y <= high.y; ++y)
            for (int x = low.x; x <= high.x; ++x) {
                int i = cells.index({x, y});
                if (cells.free(i, who)) continue;
                bool wall = cells.wall(i, who);
                Vec2 min{float(x), float(y)}, max = min + Vec2{1, 1};
                auto nearest = [&](Vec2 q) {
                    return Vec2{std::clamp(q.x, min.x, max.x), std::clamp(q.y, min.y, max.y)};
                };
                float before = (from - nearest(from)).length();
                float keep = wall ? std::max(radius, std::min(body, before)) : obstacleGap;
                Vec2 point = nearest(p), away = p - point, normal;
                float distance = away.length();
                if (distance >= keep - 1e-5f) continue;
                if (distance > 1e-4f) {
                    normal = away / distance;
                } else {
                    // Inside of the cell: back out of the side that it came in by.
                    Vec2 came = from - nearest(from);
                    normal = std::abs(came.x) > std::abs(came.y) ? Vec2{came.x > 0 ? 1.0f : -1.0f, 0}
                                                                 : Vec2{0, came.y > 0 ? 1.0f : -1.0f};
                    point = {normal.x == 0  ? p.x
                             : normal.x > 0 ? max.x
                                            : min.x,
                             normal.y == 0  ? p.y
                             : normal.y > 0 ? max.y
                                            : min.y};
                }
                p = point + normal * keep;
                moved = true;
                if (!wall) continue;
                step.blocked = true;
                step.point = point;
                step.normal = normal;
            }
        if (!moved) break;
    }
    if (!canStand(Cell::at(step.position), who)) step.position = from;
    return step;
}
