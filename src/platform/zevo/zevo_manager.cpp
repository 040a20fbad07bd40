/*
 * Turns the game's calls into calls on a native handler node made in OnCreate, and takes the
 * answers back as texts in HandleNativeCallback. The first answer brings the record of features
 * that the queries read; each update replaces it whole. Until it is there, views, clicks and
 * claims are dropped.
 */
#include "platform/zevo/zevo_manager.h"

namespace quillmark::zevo {

DESCRIBE(ZevoManager, Component) { FIELDS(gameId, clientId, buildVersion, environment); }

void ZevoManager::OnCreate() {
    GetNode()->KeepAcrossScenes();
    m_zevoNativeHandler = ZevoNativeHandler::CreateInstance();
    // The callback holds a Ref and tests it, so an answer that comes after this component is gone
    // is dropped.
    m_zevoNativeHandler->SetupNativeHandlers(
        [self = Ref(this)](ZevoNativeHandler::ZevoCallbacks kind, const std::string& text) {
            if (self) self->HandleNativeCallback(kind, text);
        });
}

void ZevoManager::OnDestroy() {
    if (m_zevoNativeHandler) Destroy(m_zevoNativeHandler->GetNode());
}

void ZevoManager::OnAppPause(bool isPaused) {
    if (m_zevoNativeHandler) m_zevoNativeHandler->OnApplicationStatusUpdate(isPaused);
}

void ZevoManager::Initialize() {
    if (!IsInitialized())
        m_zevoNativeHandler->Initialize(gameId, static_cast<int32_t>(clientId), buildVersion,
                                        NameOf(environment));
}

std::vector<ZevoGameData> ZevoManager::GetCrossPromoInfo(const std::string& placement) const {
    // An unknown placement gives an empty list too. The games are copied, so an update doesn't
    // change a list the caller holds.
    const auto* games = IsInitialized() ? m_featuresData->features.Find(placement) : nullptr;
    return games ? *games : std::vector<ZevoGameData>();
}

void ZevoManager::OnCrossPromoView(int32_t game, const std::string& placement) {
    if (IsInitialized()) m_zevoNativeHandler->OnCrossPromoView(game, placement);
}
void ZevoManager::OnCrossPromoClick(int32_t game, const std::string& placement) {
    if (IsInitialized()) m_zevoNativeHandler->OnCrossPromoClick(game, placement);
}
void ZevoManager::AcknowledgeCrossPromoComplete(int32_t game, const std::string& placement) {
    if (IsInitialized()) m_zevoNativeHandler->OnCrossPromoClaim(game, placement);
}

void ZevoManager::HandleNativeCallback(ZevoNativeHandler::ZevoCallbacks kind, const std::string& text) {
    using Kind = ZevoNativeHandler::ZevoCallbacks;
    switch (kind) {
        case Kind::onInitialized:
            // The record must be in place before the signal, so that listeners can ask for games
            // at once.
            m_nativeInitialized = true;
            m_featuresData = ZevoUtils::DecodeMessage<ZevoFeaturesData>(text);
            return OnInitialized();
        // If decoding throws, nothing is assigned and the earlier record stays.
        case Kind::onDataUpdated: m_featuresData = ZevoUtils::DecodeMessage<ZevoFeaturesData>(text); return;
        case Kind::onCompleted: {
            const auto completion = ZevoUtils::DecodeMessage<ZevoCompletionData>(text);
            return OnCrossPromoComplete(completion->gameIdentifier, completion->placementName);
        }
    }
}

}  // namespace quillmark::zevo
