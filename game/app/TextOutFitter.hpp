#pragma once
#include "engine/ui/Text.hpp"

/// An area of the user interface that others must keep out of, in units of its parent.
class Box : public Component {
  public:
    Vec2 areaPadding;
    float width = 0, height = 0;
    bool Contains(Vec2 p) const;
    /// What it holds has another size now.
    virtual void Arrange() {}
    void onEnable() override;
    void onDisable() override;
    void fields(rec::Fields& v) override;
};

/// All boxes on the screen.
struct BoxAgency {
    static inline std::vector<Ref<Box>> realEstates;
    static bool Contains(Vec2 p);
};

/// A rectangle as large as its text: the text is on the same node and never breaks.
class TextOutFitter : public Component {
  public:
    Vec2 padding;
    void SetText(const std::string& text);
    void RefreshSize();
    void SetColor(Color color);
    Vec2 GetSize() const;
    void SetPosition(Vec2 pos);
    void onCreate() override;
    void fields(rec::Fields& v) override;

  private:
    Ref<Text> target;
};

/// A rectangle around a text below it, which breaks at a greatest width.
class TextOutFitterLimit : public Component {
  public:
    Ref<Text> target;
    Vec2 padding, margin;
    float minWidth = 80, maxWidth = 360;
    std::string locale;  // key of its text, or empty

    void SetText(const std::string& text);
    void RefreshSize();
    void SetColor(Color color);
    Text& GetText() const { return *target; }
    Vec2 GetContentSize() const;
    /// With padding and margin around the content size.
    Vec2 GetSize() const;
    void SetPosition(Vec2 pos);
    void onCreate() override;
    void onStart() override;
    void onEnable() override;
    void fields(rec::Fields& v) override;

  private:
    void localise();
};
