// Who serves the adverts.
#pragma once

#include "platform/ads/vantor_ads.h"

namespace torvex::game {

// By itself it has no adverts: that is the strategy for players who must not see any.
class IAdProviderStrategy : public Object {
public:
    using AdType = VantorAds::AdType;
    using AdZone = VantorAds::AdZone;
    using GDPRConsent = VantorAds::GDPRConsent;
    using ShowAdResult = VantorAds::ShowAdResult;

    bool IsShowingAd = false;

    virtual void Initialize(const VantorAds::Configuration&) {}
    virtual ShowAdResult ShowAd(const std::string& /*placement*/, AdType) { return ShowAdResult::NoCachedAd; }
    virtual bool HideAd(AdType) { return false; }
    virtual bool IsAdTypeAvailable(AdType) const { return false; }
    virtual bool IsAdZoneAvailable(const std::string& /*placement*/) const { return false; }
    virtual void CacheAd(AdType) {}

    virtual void SetGDPRConsent(GDPRConsent) {}
    virtual GDPRConsent GetGDPRConsent() const { return GDPRConsent::Unknown; }
    virtual void SetDoNotSellData(bool) {}
    virtual void SetAgeRestricted(bool) {}
    virtual void OptOutOfPersonalizedAds(bool) {}
    virtual void SetUserId(const std::string&) {}

    virtual void CreateBannerAd(const AdZone&, bool /*isAdaptive*/) {}
    virtual void CreateCustomBannerAd(const AdZone&, bool /*isAdaptive*/, float /*x*/, float /*y*/) {}
    virtual void DestroyBannerAd() {}
    virtual void OnPauseChanged(bool /*isPaused*/) {}
};
using NoAdProviderStrategy = IAdProviderStrategy;

std::unique_ptr<IAdProviderStrategy> MakeMaxAdsStrategy(VantorAds& facade);
std::unique_ptr<IAdProviderStrategy> MakeEditorStrategy();

}  // namespace torvex::game
