/*
 * Splits a text into lines and stacks one pooled cell for each non-empty line, then sets its own
 * height to their sum. The cells of the last text go back to the pool first.
 */
#include "game/worldui/WduCommonStatBox.hpp"

#include <sstream>

REGISTER(WduCommonStatCell);
REGISTER(WduCommonStatBox);

void WduCommonStatCell::SetPos(Vec2 position) { get<UiRect>()->setAnchoredPosition(position); }

void WduCommonStatCell::fields(rec::Fields& v) { v("textLabel", textLabel); }

// Without a moldSub a dashed line uses the normal mold; Display still removes its dash.
Ref<WduCommonStatCell> WduCommonStatBox::GetMold(const std::string& line) const {
    return moldSub && line.starts_with('-') ? moldSub : mold;
}

void WduCommonStatBox::Display(const std::string& text) {
    goPooler->Return(cells, true);
    float sum = 0;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        if (line.empty()) continue;
        Ref<WduCommonStatCell> cell = goPooler->Get(GetMold(line), &node());
        cell->Display(line.starts_with('-') ? line.substr(1) : line);
        cell->SetPos({0, -sum});
        // Read after the text is set, as the height depends on it. Cells of 20 and 30 lie at 0 and
        // -20, and the box becomes 50 high.
        sum += cell->GetHeight();
        cells.push_back(cell);
    }
    UiRect& rt = *get<UiRect>();
    rt.setSize({rt.size().x, sum});
}

float WduCommonStatBox::GetHeight() const { return get<UiRect>()->size().y; }

void WduCommonStatBox::fields(rec::Fields& v) { v("mold", mold)("moldSub", moldSub); }
