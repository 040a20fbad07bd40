/*
 * Sets up the one screen manager and keeps track of the screens made under it. Create instantiates
 * the prefab, whose OnCreate sets m_instance and installs palettes and localisation. After that,
 * events fill the screen and popup lists and the network flag, and the queries about the back
 * button and the front popup read them.
 */
#include "ui/main/screen_manager.h"

#include "core/events/game_event_codes.h"
#include "engine/devgui/pages.h"
#include "engine/uikit/input_field.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "game/base/game.h"
#include "game/player/ftue_manager.h"
#include "platform/device/vantor_core.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(ScreenManager, VantorScreenManager) {
    FIELDS(m_palette, m_spritesPalette, m_safeAreaObject, m_safeAreaImage, m_safeAreaImageName);
    DEVELOPER_PAGE("Screens");
}

void ScreenManager::Create() {
    if (m_instance) return;
    const Ref<Node> node = Instantiate("ScreenManager");
    // OnCreate is what sets m_instance, so it is still empty here if the prefab brought no
    // ScreenManager.
    if (!m_instance) return;
    node->KeepAcrossScenes();
    Instantiate("SystemDialog", node);
    if (Game::Exists()) m_instance->SetParent(Game::Get()->GetNode());
}

Ref<ScreenManager> ScreenManager::Get() {
    if (!m_instance) Debug::LogError("ScreenManager:Create has not been called yet!");
    return m_instance;
}

void ScreenManager::OnCreate() {
    // Set first, so that Get() already answers during the rest of the setup.
    m_instance = this;
    if (const auto palette = m_palette.Get()) Palette::Create(palette);
    if (const auto sprites = m_spritesPalette.Get()) SpritesPalette::Create(sprites);
    SetActive(m_safeAreaObject, false);
    VantorText::SetLocalisationSystem(&ScreenManager::Localise);
    VantorAnimatedUI::m_isTV = VantorCore::IsDeviceTVOS();
    ListAllNames();
    VantorScreenManager::OnCreate();
}

void ScreenManager::Subscribe() {
    VantorScreenManager::Subscribe();
    // Popups go into both lists, so DestroyScreen has to remove them from both.
    SubscribeTo(VantorUIEventCode::ScreenCreated, [this](const Value& payload) {
        const auto created = payload.As<Ref<VantorScreenBase>>();
        m_screenList.push_back(created);
        if (created->IsPopup()) m_popupList.push_back(created);
    });
    SubscribeTo(GameEventCode::Network_RequestStarted, [this] { m_networkRequestInProgress = true; });
    SubscribeTo(GameEventCode::Network_RequestFailed, [this] { m_networkRequestInProgress = false; });
    SubscribeTo(GameEventCode::Network_RequestSucceeded, [this] { m_networkRequestInProgress = false; });
}

void ScreenManager::DestroyScreen(ScreenResource& resource) {
    // The lists are searched by the instance, so this is done while the resource still holds it,
    // before the base destroys the screen.
    std::erase(m_screenList, resource.Instance());
    std::erase(m_popupList, resource.Instance());
    VantorScreenManager::DestroyScreen(resource);
}

// Back is refused during a network request, behind the splash screen, during a started tutorial
// step and while text is being typed. Before the game exists, the tutorial check is skipped.
bool ScreenManager::IsBackButtonAllowed() const {
    const bool isTaught = Game::Exists() && Game::FTUEManager()->IsAnyFTUEStepStarted();
    return VantorScreenManager::IsBackButtonAllowed() && !m_networkRequestInProgress &&
           !IsScreenOpen(ScreenNames::SplashScreen) && !isTaught && !IsInputFieldFocused();
}

bool ScreenManager::IsInputFieldFocused() {
    const Ref<Node> selected = Pointers::Selected();
    const Ref<InputField> field = selected ? selected->Find<InputField>() : nullptr;
    // Typing in the developer panel counts as well, though its fields are not InputField nodes
    // under the pointer's selection.
    return (field && field->IsFocused()) || DeveloperPanel::IsTyping();
}

bool ScreenManager::IsCurrentScreen(ScreenNames name) const {
    return CurrentScreen() && CurrentScreen()->ScreenName() == name;
}

void ScreenManager::PlaceAboveAllScreens(VantorScreenBase& screen) const {
    const int order = GetHighestSortingOrderExcludingScreen(&screen);
    // Raises the screen only when another is higher; it never lowers one.
    if (order > screen.GetHighestSortingOrder()) screen.SetSortingOrder(order);
}

// Closed popups stay in the list and are passed over. On a tie the one made earlier wins: with
// orders 10, 30 and 30, the first 30 is returned.
Ref<VantorScreenBase> ScreenManager::CurrentPopup() const {
    Ref<VantorScreenBase> front;
    for (const Ref<VantorScreenBase>& popup : m_popupList)
        if (popup && popup->IsOpen() &&
            (!front || popup->GetHighestSortingOrder() > front->GetHighestSortingOrder()))
            front = popup;
    return front;
}

}  // namespace torvex::game
