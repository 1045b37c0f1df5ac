#include "game/app/TextOutFitter.hpp"

#include "game/app/App.hpp"
#include "game/base/StringBundleService.hpp"

REGISTER(Box);
REGISTER(TextOutFitter);
REGISTER(TextOutFitterLimit);

namespace {
/// What the text is measured in, and what its box gets beyond its size so that no line breaks.
constexpr Vec2 measuringBox{720, 400};
constexpr float slack = 0.001f;

void arrange(const Component& fitter) {
    if (SceneNode* parent = fitter.node().parent())
        if (Box* box = parent->get<Box>()) box->Arrange();
}
}  // namespace

void Box::fields(rec::Fields& v) { v("areaPadding", areaPadding)("width", width)("height", height); }
void Box::onEnable() { BoxAgency::realEstates.push_back(this); }
void Box::onDisable() { std::erase(BoxAgency::realEstates, Ref<Box>(this)); }
bool Box::Contains(Vec2 p) const {
    Vec2 at = node().localPosition().xy();
    return std::abs(p.x - at.x) <= width / 2 && std::abs(p.y - at.y) <= height / 2;
}
bool BoxAgency::Contains(Vec2 p) {
    return std::any_of(realEstates.begin(), realEstates.end(),
                       [p](const Ref<Box>& box) { return box && box->Contains(p); });
}

void TextOutFitter::fields(rec::Fields& v) { v("padding", padding); }

void TextOutFitter::onCreate() {
    target = get<Text>();
    if (!target) return;
    target->wrap = false;
    target->overflow = true;
}

void TextOutFitter::SetText(const std::string& text) {
    if (target) target->text = text;
    RefreshSize();
}

void TextOutFitter::RefreshSize() {
    if (!target) return;
    need(get<UiRect>())
        .setSize(Vec2{target->preferredWidth(), target->preferredHeight(measuringBox.x)} + padding);
    arrange(*this);
}

void TextOutFitter::SetColor(Color color) {
    if (target) target->color = color;
}
Vec2 TextOutFitter::GetSize() const { return need(get<UiRect>()).size(); }
void TextOutFitter::SetPosition(Vec2 pos) { need(get<UiRect>()).setAnchoredPosition(pos); }

void TextOutFitterLimit::fields(rec::Fields& v) {
    v("target", target)("padding", padding)("margin", margin);
    v("minWidth", minWidth)("maxWidth", maxWidth)("locale", locale);
}

void TextOutFitterLimit::onCreate() { localise(); }
void TextOutFitterLimit::onStart() { localise(); }
void TextOutFitterLimit::onEnable() { localise(); }  // the language may be another now
void TextOutFitterLimit::localise() {
    if (App::ready && !locale.empty()) SetText(BeanContainer::GetBean<StringBundleService>()->Get(locale));
}

void TextOutFitterLimit::SetText(const std::string& text) {
    if (target) target->text = text;
    RefreshSize();
}

void TextOutFitterLimit::RefreshSize() {
    if (!target) return;
    const float width = std::clamp(target->preferredWidth(), minWidth, maxWidth);
    const Vec2 size{width, target->preferredHeight(width + slack)};
    need(target->get<UiRect>()).setSize(size + Vec2{slack, slack});
    const Vec3 scale = target->node().localScale();
    need(get<UiRect>()).setSize(Vec2{size.x * scale.x, size.y * scale.y} + padding);
    arrange(*this);
}

void TextOutFitterLimit::SetColor(Color color) {
    if (target) target->color = color;
}
Vec2 TextOutFitterLimit::GetContentSize() const { return need(get<UiRect>()).size(); }
Vec2 TextOutFitterLimit::GetSize() const { return GetContentSize() + padding + margin; }
void TextOutFitterLimit::SetPosition(Vec2 pos) { need(get<UiRect>()).setAnchoredPosition(pos); }
