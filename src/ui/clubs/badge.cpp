/*
 * Shows a badge as three tinted pictures: ground, symbol and the symbol's outline. A club or a PvG
 * badge is first turned into a ClubIcon, and the last overload loads the layers from that, so a
 * change to the loading belongs there.
 */
#include "ui/clubs/badge.h"

#include "game/data/events/pvg_event.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// "Foreground_3" becomes "Outline_3". A name without the word comes back unchanged.
std::string OutlineOf(std::string symbol) {
    constexpr std::string_view kSymbol = "Foreground";
    for (size_t at = 0; (at = symbol.find(kSymbol, at)) != std::string::npos;)
        symbol.replace(at, kSymbol.size(), "Outline");
    return symbol;
}

}  // namespace

DESCRIBE(ClubIconElement, Component) {
    FIELDS(m_canvasGroup, m_clubIconBackgroundImage, m_clubIconImage, m_clubOutlineImage, m_showPanelVersion);
}

void ClubIconElement::RefreshData(const Shared<TXClub>& club) {
    if (club) RefreshData(Make<ClubIcon>(club));
}

void ClubIconElement::RefreshData(const Shared<PvGClubBadge>& badge) {
    if (!badge) return;
    const auto icon = Make<ClubIcon>();
    icon->UpdateData(*badge);
    RefreshData(icon);
}

void ClubIconElement::RefreshData(const Shared<ClubIcon>& icon) {
    if (!icon) return;
    const auto load = [this](const Ref<Image>& layer, const std::string& name, const Colour& tint) {
        // An empty name leaves its layer as it was. It is tested before the size is added, since a
        // bare "_Thumb" would no longer count as empty.
        if (!name.empty()) LoadPicture(layer, AddImageSizeName(name), ScreenImageFlags::Club, tint);
    };
    load(m_clubIconBackgroundImage, icon->backgroundName, icon->backgroundColor);
    load(m_clubIconImage, icon->iconName, icon->iconColor);
    load(m_clubOutlineImage, OutlineOf(icon->iconName), Colour::kWhite);
}

void ClubIconElement::SetAlpha(float alpha) {
    if (m_canvasGroup) m_canvasGroup->SetAlpha(alpha);
}

std::string ClubIconElement::AddImageSizeName(const std::string& name) const {
    return name + (m_showPanelVersion ? "_Panel" : "_Thumb");
}

}  // namespace torvex::game
