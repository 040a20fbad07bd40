// The player's money, keys, level and fusion credits, as the backend's last response told. Each change is routed
// as an event with the old and the new value.
#pragma once

#include "game/base/request.h"
#include "game/data/wire/forward.h"

namespace torvex::game {

class UserProfileManager : public EventSubscriber {
    REGISTERED(UserProfileManager)
public:
    struct ValueChanged : Record {
        REGISTERED(ValueChanged)
    public:
        int32_t OldValue = 0, NewValue = 0;
    };
    struct ManufacturerFusionCreditsValueChanged : ValueChanged {
        REGISTERED(ManufacturerFusionCreditsValueChanged)
    public:
        game::Manufacturer Manufacturer = game::Manufacturer::None;
    };

    // None before the first response. It is replaced whole, never edited.
    const Shared<TorvexRacingUserAppProfile>& UserProfile() const { return m_userProfile; }
    int32_t Balance(Currency::Type currency) const;  // these are 0 without a profile
    int32_t Level() const { return m_userProfile ? m_userProfile->level : 0; }
    int32_t Trophies() const { return m_userProfile ? m_userProfile->trophies : 0; }
    bool HasFlag(TorvexRacingUserAppProfileFlags flag) const;

    const List<Shared<game::ManufacturerFusionCredits>>& ManufacturerFusionCredits() const {
        return m_manufacturerFusionCredits;
    }
    int32_t GetFusionCreditsForManufacturer(Manufacturer maker) const;

    // The level that the player was last shown. The level-up popup sets it; a sync does so silently.
    int32_t PreviousLevel() const { return m_previousLevel; }
    void SetPreviousLevel(int32_t level) { m_previousLevel = level; }
    bool LevelHasIncreased() const { return m_userProfile && m_previousLevel < m_userProfile->level; }

    void ToggleSocialName();  // hides it from other players, or shows it again
    bool WaitingForNetworkResponse() const { return m_socialNameRequest.IsWaiting(); }
    bool ReceivedNetworkResponse() const { return m_socialNameRequest.HasSucceeded(); }

    // ---- for developers. A stat is a key of the profile on the wire, such as "xp".
    void DebugNetworkChangeValue(const std::string& stat, int32_t delta);
    void DebugNetworkAdjustFusionCredits(Manufacturer maker, int32_t delta);
    bool IsWaitingForDebugValueChange(const std::string& stat) const;
    bool IsWaitingForDebugFusionCredits() const { return m_debugFusionCreditsRequest.IsWaiting(); }

protected:
    void Subscribe() override;

private:
    void ReceiveUserProfile(const Shared<TorvexRacingUserAppProfile>& profile);
    void OnReceivedManufacturerFusionCredits(const Value& payload);
    void ReceiveManufacturerFusionCredits(const Shared<game::ManufacturerFusionCredits>& credits,
                                          bool isFusionCreditsDelta);

    Shared<TorvexRacingUserAppProfile> m_userProfile;
    List<Shared<game::ManufacturerFusionCredits>> m_manufacturerFusionCredits;
    int32_t m_previousLevel = -1;  // -1: the next profile's
    RequestHandle m_socialNameRequest, m_debugFusionCreditsRequest;
    std::map<std::string, RequestHandle> m_debugValueRequests;
};

}  // namespace torvex::game
