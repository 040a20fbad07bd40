// Takes the place of an advert network: it shows the game's own cars. The listener is always called in a later frame.
#pragma once

#include "platform/ads/vantor_ads.h"

namespace torvex {
class Image;
class Label;
class RawImage;
class Rectangle;
class VantorText;
enum class LocalisationKeys : int32_t;
}  // namespace torvex

namespace torvex::game {

// One car's advert.
struct HouseAdvertSpot {
    REGISTERED_VALUE(HouseAdvertSpot)
    std::string m_name;
    std::string m_picture;  // a texture
    Colour m_colour = Colour::kWhite;
    LocalisationKeys m_slogan{};
};

class HouseAdvertList : public DataAsset {
    REGISTERED(HouseAdvertList)
public:
    std::vector<HouseAdvertSpot> m_spots;
    float m_seconds = 8;  // until a rewarded one pays
};

class HouseAdverts : public Component {
    REGISTERED(HouseAdverts)
public:
    using AdType = VantorAds::AdType;
    static constexpr Vector2 kBannerSize{320, 50}, kCanvasSize{1136, 640};

    struct Listener {
        virtual void OnInitialized() = 0;
        virtual void OnLoaded(AdType type) = 0;
        virtual void OnLoadFailed(AdType type, const VantorAds::ErrorDescription& error) = 0;
        virtual void OnDisplayFailed(AdType type, const VantorAds::ErrorDescription& error) = 0;
        virtual void OnRewardReceived(const std::string& placement, int32_t amount) = 0;
        virtual void OnHidden(AdType type) = 0;
        virtual void OnRevenuePaid(VantorAds::RevenueInfo revenue) = 0;

    protected:
        ~Listener() = default;
    };

    static inline bool FailsToLoad = false;  // for developers
    bool HasUserConsent = false, DoNotSell = false;
    std::string UserId;

    void Initialize(Listener& listener);
    void OnDestroy() override { DestroyBanner(); }
    void OnDeveloperPage() override;

    void Load(AdType type) { Start(LoadNext(type)); }
    bool IsReady(AdType type) const { return m_loaded.contains(type); }
    void Show(AdType type, const std::string& placement) { Start(Play(type, placement)); }

    // Pixels for each density-independent one, which is a unit of the UI's canvas.
    static float ScreenDensity();
    // An adaptive one is as wide as the display.
    void CreateBanner(VantorAds::BannerPosition position, bool isAdaptive);
    void CreateBanner(const Vector2& topLeft, bool isAdaptive);  // from the display's top left
    void SetBannerShown(bool isShown);
    void DestroyBanner();

private:
    struct Loaded {
        HouseAdvertSpot spot;
        Shared<Resource> picture;
    };
    Routine LoadNext(AdType type);
    Routine Play(AdType type, std::string placement);
    void PlaceBanner(const Vector2& anchor, const Vector2& offset, bool isAdaptive);
    HouseAdvertSpot NextSpot();

    Asset<HouseAdvertList> m_list{"HouseAdverts"};
    Listener* m_listener = nullptr;
    std::map<AdType, Loaded> m_loaded;
    size_t m_shownCount = 0;
    Ref<Node> m_banner;
    bool m_isBannerShown = false;
};

// What the player sees of an advert, full screen or as a banner.
class HouseAdvertView : public Component {
    REGISTERED(HouseAdvertView)
public:
    void Fill(const HouseAdvertSpot& spot);
    void PromiseNothing();  // of an advert that pays no reward
    void ShowProgress(float seconds, float length);
    void OnClose() { IsClosed = true; }

    bool IsClosed = false;
    Ref<Rectangle> m_plate;  // of a banner

private:
    Ref<Label> m_name, m_slogan, m_secondsLeft;
    Ref<VantorText> m_endText;
    Ref<RawImage> m_car;
    Ref<Image> m_ring;
    std::vector<Ref<Image>> m_painted;  // in the spot's colour
    Ref<Node> m_whileRunning, m_whenDone, m_promise;
};

}  // namespace torvex::game
