#pragma once
#include "engine/ui/Button.hpp"
#include "engine/ui/ScrollView.hpp"
#include "game/app/GoPooler.hpp"

/// What the lists of all popups share: rows one below the other, cells in columns, or one line that runs
/// sideways.
///
/// A list that doesn't fit in its place builds on the template "UI/Common/List". Finger and wheel move it,
/// also between the rows; it follows pad and keyboard.
class WduList : public Component {
  public:
    AutoWired<GoPooler> goPooler;
    Ref<ScrollView> scrollRect;  // or none: all fits
    Ref<UiRect> content;
    int cols = 1;
    Vec2 gap, margin;  // between the rows, and around them all

    /// In view from its start.
    void ToStart();
    /// Brings a row into view. Whoever moves the list meanwhile, such as a finger, is obeyed.
    void Reveal(const UiRect& row);
    void onCreate() override;
    void fields(rec::Fields& v) override;

  protected:
    void startOver();
    void place(UiRect& row);
    /// What the rows take, with the margin.
    Vec2 extent() const { return end + margin; }

  private:
    Routine<> scrollTo(Vec2 place);
    bool sideways() const { return scrollRect && scrollRect->horizontal; }
    void fit();
    Vec2 next, end;  // where the next row begins, where the last one ends; y grows downward
    int inLine = 0;
    Handle<> scrollRoutine;
};

/// Takes its rows from a pool:
///
///     list->Clear();
///     for (const Ref<WdPet>& pet : pets) list->Add().Display(*pet);
template <std::derived_from<GoItem> T>
class WduObjRows : public WduList {
  public:
    Ref<T> mold;
    std::vector<Ref<T>> items;

    void Clear() {
        goPooler->Return(items, true);
        startOver();
    }
    T& Add() { return Add(mold); }
    /// In a list of several kinds.
    template <std::derived_from<T> Row>
    Row& Add(const Ref<Row>& mold) {
        const Ref<Row> row = goPooler->Get(mold, &content->node());
        items.push_back(row);
        place(*row->template get<UiRect>());
        return *row;
    }
    /// Gives a row the focus. False: there is no such row.
    bool Select(size_t index) const {
        if (index >= items.size()) return false;
        items[index]->template get<Button>()->select();
        return true;
    }
    void fields(rec::Fields& v) override {
        WduList::fields(v);
        v("mold", mold);
    }
};
