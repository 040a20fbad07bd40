/*
 * Builds the look of the age gate's buttons from a theme as the gate starts, then swaps faces to
 * follow presses. AgeGateThemeInit lays three pictures under each button's text and keeps the
 * topmost in m_faces. OnUpdate hides that face while its button is pressed, which bares the
 * pressed picture below; both lists share one index.
 */
#include "ui/startup/age_gate.h"

#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

Ref<Image> AddPicture(const Ref<VantorButton>& button, const char* name, const Asset<Sprite>& sprite,
                      const Colour& colour, const AgeGateTheme::Offset& offset) {
    const Ref<Node> node = Node::Make(name);
    node->SetParent(button->GetNode(), KeepTransform::Local);
    node->Add<LayoutItem>()->m_ignoreLayout = true;
    // Insets from the button's edges, so right and top are negated: the default face offset {0, 0,
    // 0, 8} ends 8 above the lower edge, and the shadow's -6 on the right juts out by 6.
    node->Add<Rectangle>()->Stretch({offset.left, offset.bottom}, {-offset.right, -offset.top});
    const Ref<Image> picture = node->Add<Image>();
    picture->SetSprite(sprite);
    picture->SetTint(colour);
    return picture;
}

}  // namespace

DESCRIBE_VALUE(AgeGateTheme::Offset) { FIELDS(left, top, right, bottom); }
DESCRIBE(AgeGateTheme, DataAsset) {
    FIELDS(buttonNormal, buttonPressed, buttonShadow, buttonNormalColor, buttonPressedColor,
           buttonShadowColor, buttonTextColor, buttonNormalOffset, buttonPressedOffset, buttonShadowOffset);
}
DESCRIBE(BasicAgeGateStrategy, Component) {
    FIELDS(m_theme, m_buttons);
    OPERATIONS(AgeGroup0Selected, AgeGroup1Selected, AgeGroup2Selected, AgeGroup3Selected);
}

void BasicAgeGateStrategy::AgeGateThemeInit() {
    // Without a theme m_faces stays empty, so OnUpdate has nothing to swap.
    const Shared<AgeGateTheme> theme = m_theme.Get();
    if (!theme) return;
    for (const Ref<VantorButton>& button : m_buttons) {
        // Taken before the pictures join the children; the text must be the button's first child.
        const Ref<Node> text = button->GetNode()->Children().front();
        SetTint(button->Find<Image>(), Colour::kWhite.WithAlpha(0));
        AddPicture(button, "DropShadow", theme->buttonShadow, theme->buttonShadowColor,
                   theme->buttonShadowOffset);
        AddPicture(button, "ButtonPressed", theme->buttonPressed, theme->buttonPressedColor,
                   theme->buttonPressedOffset);
        m_faces.push_back(AddPicture(button, "ButtonImage", theme->buttonNormal, theme->buttonNormalColor,
                                     theme->buttonNormalOffset));
        SetTint(text->FindInChildren<Label>(), theme->buttonTextColor);
        text->SetSiblingIndex(button->GetNode()->ChildCount() - 1);  // on top
    }
}

void BasicAgeGateStrategy::OnUpdate() {
    for (size_t i = 0; i < m_faces.size(); ++i)
        SetVisible(m_faces[i], m_buttons[i]->Shown() != Control::State::Pressed);
}

}  // namespace torvex::game
