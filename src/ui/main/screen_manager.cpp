#include "ui/main/screen_manager.h"

#include "game/main/game.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

DESCRIBE(ScreenManager, VantorScreenManager) { FIELDS(m_palette, m_spritesPalette); }

namespace {

// The game knows no screens, but its boot makes their manager.
[[maybe_unused]] const bool g_isInstalled = (Game::createScreenManager = &ScreenManager::Create, true);

}  // namespace

void ScreenManager::Create() {
    if (m_instance) return;
    const Ref<Node> node = Instantiate("ScreenManager");
    if (!node) return;
    node->KeepAcrossScenes();
    Instantiate("SystemDialog", node);
    if (Game::Exists()) node->SetParent(Game::Get()->GetNode());
}

Ref<ScreenManager> ScreenManager::Get() {
    if (!m_instance) Debug::LogError("ScreenManager:Create has not been called yet!");
    return m_instance;
}

void ScreenManager::OnCreate() {
    m_instance = this;
    Palette::Create(m_palette.Get());
    SpritesPalette::Create(m_spritesPalette.Get());
    const int group = VantorPlayerPrefs::GetInt("UIABTestGroup");
    ScreenResource::m_abGroup = static_cast<ScreenResource::ABGroup>(group);
    VantorScreenManager::OnCreate();
}

void ScreenManager::Subscribe() {
    VantorScreenManager::Subscribe();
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
    std::erase(m_screenList, resource.m_instance);
    std::erase(m_popupList, resource.m_instance);
    VantorScreenManager::DestroyScreen(resource);
}

bool ScreenManager::IsBackButtonAllowed() const {
    return VantorScreenManager::IsBackButtonAllowed() && !m_networkRequestInProgress &&
           !IsScreenOpen(ScreenNames::SplashScreen);
}

Ref<VantorScreenBase> ScreenManager::CurrentPopup() const {
    Ref<VantorScreenBase> front;
    for (const Ref<VantorScreenBase>& popup : m_popupList)
        if (popup && popup->IsOpen() &&
            (!front || popup->GetHighestSortingOrder() > front->GetHighestSortingOrder()))
            front = popup;
    return front;
}

}  // namespace torvex::game
