// Advertising for the publisher's other games. A library of the phone runs it; the game asks here which games it should
// show at a placement, and tells what the player did with them.
#pragma once

#include "core/signal.h"
#include "platform/zevo/game_data.h"
#include "platform/zevo/zevo_native_handler.h"

namespace quillmark::zevo {

class ZevoManager : public Component {
    REGISTERED(ZevoManager)
public:
    NESTED_ENUM(Clients, int32_t, android, ios)
    NESTED_ENUM(Environments, int32_t, staging, production)

    void OnCreate() override;
    void OnDestroy() override;
    void OnAppPause(bool isPaused) override;

    // Nothing once it has succeeded. Until then the calls below do nothing, and there are no games.
    void Initialize();
    bool IsInitialized() const { return m_nativeInitialized && m_featuresData; }
    Signal<> OnInitialized;
    Signal<int32_t, const std::string&>
        OnCrossPromoComplete;  // game and placement; its reward can be claimed

    std::vector<ZevoGameData> GetCrossPromoInfo(const std::string& placement) const;
    std::string GetCrossPromoId() const { return IsInitialized() ? m_featuresData->crossPromoId : ""; }
    void OnCrossPromoView(int32_t gameId, const std::string& placement);
    void OnCrossPromoClick(int32_t gameId, const std::string& placement);
    void AcknowledgeCrossPromoComplete(int32_t gameId, const std::string& placement);  // claims its reward

    int32_t gameId = 0;  // this game's own in the network
    Clients clientId = Clients::android;
    int32_t buildVersion = 0;
    Environments environment = Environments::staging;

private:
    void HandleNativeCallback(ZevoNativeHandler::ZevoCallbacks kind, const std::string& text);

    Ref<ZevoNativeHandler> m_zevoNativeHandler;
    bool m_nativeInitialized = false;
    Shared<ZevoFeaturesData> m_featuresData;
};

}  // namespace quillmark::zevo
