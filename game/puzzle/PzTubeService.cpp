/*
 * Sets up boards by level, applies the player's moves to them and fires an event after each change
 * that succeeds. Refused moves fire nothing, so listeners can take an event as proof that the
 * board has already changed.
 */
#include "game/puzzle/PzTubeService.hpp"

#include "game/world/RuleService.hpp"

BEAN(Service, PzTubeService);

bool PzTubeService::Initialize() {
    eventBus = make<PzTubeEventBus>();
    colors.clear();
    int key = 0;
    // Keys are counted from 1, so the first colour has key 1 and the last 7.
    for (const char* color : {"#e4231c", "#db7e1a", "#e4e21b", "#14b046", "#147eb0", "#2314ac", "#741089"})
        AddColor(++key, color);
    return true;
}

void PzTubeService::AddColor(int key, const std::string& colorStr) {
    Color color;
    // Text that can't be read adds nothing, and a key that is taken keeps its first colour.
    if (Color::fromText(colorStr, color)) colors.emplace(key, color);
}

Color PzTubeService::GetColor(int key) const {
    const auto known = colors.find(key);
    return known == colors.end() ? Color{0, 0, 0, 1} : known->second;
}

void PzTubeService::NewBoard(int level) {
    const Ref<RuleTubeSet> rule = ruleService->tubeSet.find(level);
    // Without a rule the former board stays and no event is fired, which is what NextGame() meets
    // after the last level.
    if (!rule) return log::error(str("No rule found ", level));
    board = make<PzTubeBoard>();
    PlaceTubes(*rule);
    eventBus->onNewGameStart.Fire();
}

void PzTubeService::NextGame() {
    if (board->isCleared) NewBoard(board->level + 1);
}

bool PzTubeService::Pour(int from, int to) {
    if (!board->Pour(from, to, true)) return false;
    // Listeners hear of the pour first, so the last one is already being shown when the clearing
    // starts.
    eventBus->onPour.Fire(from, to);
    if (board->isCleared) eventBus->onClearGame.Fire();
    return true;
}

bool PzTubeService::Undo() {
    if (!board->Undo()) return false;
    eventBus->onUndo.Fire();
    return true;
}

void PzTubeService::FillUndo(int count) {
    board->FillUndo(count);
    eventBus->onFillUndo.Fire();
}

void PzTubeService::PlaceTubes(const RuleTubeSet& tubeSet) {
    board->From(tubeSet);
    ArrangeTubePosition();
}

/// In one row, or from six tubes on in two; each row is spread evenly over the screen.
void PzTubeService::ArrangeTubePosition() {
    const int count = int(board->tubes.size());
    board->rows = count < 6 ? 1 : 2;
    // Rounded up, so the upper row takes the odd one: seven tubes stand as four and three. For the
    // four, step is (560 - 320) / 5 + 80 = 128, which puts them at x -192, -64, 64 and 192.
    const int columns = (count + board->rows - 1) / board->rows;
    for (int i = 0; i < count; ++i) {
        const int row = i / columns, inRow = std::min(columns, count - row * columns);
        const float step = float(560 - 80 * inRow) / float(inRow + 1) + 80;
        const float y = board->rows == 1 ? 0 : row == 0 ? 150 : -230;
        board->tubes[size_t(i)]->pos = {step * float(i - row * columns + 1) - 320, y};
    }
}
