// The shop's one resource offer. When it has ended, the next one is fetched in the background.
#pragma once

#include "game/base/request.h"
#include "game/data/wire/gifts.h"

namespace torvex::game {

struct ResourceShopBuyResponse;

class ResourceShopManager : public EventSubscriber {
    REGISTERED(ResourceShopManager)
public:
    static constexpr const char* kPlayerPrefsLastResourceDate = "ResourceShopLastResourceDate";
    // Seconds between two fetches. The pause doubles after each failure.
    static constexpr double kMinUpdateTimerFrequency = 30, kMaxUpdateTimerFrequency = 600;

    const Shared<ResourceShopData>& CurrentResourceShopItem() const {
        return m_currentResourceShopData;
    }  // never none
    bool IsResourceShopItemAvailable() const;
    bool ShowNewResourceNotification() const {
        return m_showNewResourceNotification;
    }  // until its tab is opened
    bool NetworkResourceItemsRequested() const { return m_fetch.IsWaiting(); }
    bool NetworkResourceItemsReceived() const { return m_networkResourceItemReceived; }

    void NetworkRequestResourceShopItem();
    void NetworkBuyResourceShopItem(const Guid& resourceId, int32_t price, int32_t resourceIndex,
                                    int32_t amount);
    void NetworkResetResourceShopPurchases(int32_t resourceIndex);  // for developers

    void OnUpdate() override;

protected:
    void Subscribe() override;

private:
    void ReceiveResourceShopItem(const Shared<ResourceShopData>& offer);
    void SetNewResourceSeen();
    void ResourceShopItemBought(ResourceShopBuyResponse& response);
    bool TakePurchases(const Shared<ResourceShopData>& offer, const char* operation);

    Shared<ResourceShopData> m_currentResourceShopData = Make<ResourceShopData>();
    bool m_networkResourceItemReceived = false, m_showNewResourceNotification = false;
    bool m_canSyncResourceShopItem = false;  // not before the splash screen has gone, nor while it shows
    double m_updateTimerFrequency = kMinUpdateTimerFrequency;
    double m_lastUpdateTime = 0;  // real time at which the last fetch ended
    RequestHandle m_fetch;
};

}  // namespace torvex::game
