/*
 * Plays the part of an advert network with adverts for the game's own cars. A load fetches the
 * picture of the next spot and stores both under the advert's type; a show takes them out, runs
 * the full screen view until the player closes it, and then tells the listener of a reward and of
 * the end. The banner is separate: one node at a time, whose shown state is remembered even before
 * it exists. Both draw on one rotation of spots, and both need Initialize first, since they report
 * to its listener.
 */
#include "platform/ads/house_adverts.h"

#include "engine/app/display.h"
#include "engine/app/main_thread.h"
#include "engine/devgui/gui.h"
#include "engine/input/keys.h"
#include "engine/render/texture.h"
#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/rectangle.h"
#include "engine/uikit/widgets/vantor_text.h"
#include "platform/device/device.h"

namespace torvex::game {
namespace {

constexpr const char* kNetworkName = "House";

}  // namespace

DESCRIBE_VALUE(HouseAdvertSpot) { FIELDS(m_name, m_picture, m_colour, m_slogan); }
DESCRIBE(HouseAdvertList, DataAsset) { FIELDS(m_spots, m_seconds); }
DESCRIBE(HouseAdverts, Component) { DEVELOPER_PAGE("House adverts"); }

void HouseAdverts::Initialize(Listener& listener) {
    m_listener = &listener;
    // Posted, so that the caller's own Initialize can finish first; the component may be gone by
    // then, hence the test. The listener is a bare pointer and must outlive the calls to it.
    MainThread::Post([self = Ref(this)] {
        if (self) self->m_listener->OnInitialized();
    });
}

void HouseAdverts::OnDeveloperPage() {
    Gui::Label(Format("Rewarded video ready: {0}. Consent: {1}. Do not sell: {2}.",
                      IsReady(AdType::k_rewardedVideo), HasUserConsent, DoNotSell));
    GuiThings::Toggle(FailsToLoad, "Loads fail");
}

// Three spots come in the order 0, 1, 2, 0. The list needs at least one, since a remainder by zero
// is undefined.
HouseAdvertSpot HouseAdverts::NextSpot() { return m_list->m_spots[m_shownCount++ % m_list->m_spots.size()]; }

// ---------------------------------------------------------------- full screen

Routine HouseAdverts::LoadNext(AdType type) {
    co_await NextFrame();
    const HouseAdvertSpot spot = NextSpot();
    const Answer<Shared<Resource>> loading;
    if (FailsToLoad)
        loading.Give(nullptr);
    else
        Resources::LoadInBackground<Texture>(
            spot.m_picture, [loading](const Shared<Resource>& picture) { loading.Give(picture); });

    if (const Shared<Resource> picture = co_await loading) {
        m_loaded[type] = {spot, picture};
        m_listener->OnLoaded(type);
    } else {
        m_listener->OnLoadFailed(type, {204, "NoFill", "No advert could be loaded."});
    }
}

// It runs in real time, since the game below may be paused.
Routine HouseAdverts::Play(AdType type, std::string placement) {
    // Taken out of the map, so a loaded advert plays at most once. The handle also holds the
    // picture until the routine ends.
    const auto loaded = m_loaded.extract(type);
    co_await NextFrame();
    if (!loaded) {
        m_listener->OnDisplayFailed(type,
                                    {-24, "NotReady", "No advert is loaded.", kNetworkName, "", placement});
        co_return;
    }

    const Ref<HouseAdvertView> view = InstantiateAs<HouseAdvertView>("HouseAdvert", GetNode());
    view->Fill(loaded.mapped().spot);
    if (type != AdType::k_rewardedVideo) view->PromiseNothing();
    m_listener->OnRevenuePaid({type, 0, Device::Facts().country, kNetworkName, "", placement});
    float seconds = 0;
    // A frame counts for at most kLongestStep, so a stall adds no more than that towards the
    // reward.
    for (; !view->IsClosed && !Keys::IsPressed("Escape");
         seconds += std::min(Clock::UnscaledStep(), Clock::kLongestStep)) {
        view->ShowProgress(seconds, m_list->m_seconds);
        co_await NextFrame();
    }
    Destroy(view->GetNode());
    // With the length at 8 seconds, closing at 5 pays nothing and closing at 9 pays.
    if (type == AdType::k_rewardedVideo && seconds >= m_list->m_seconds)
        m_listener->OnRewardReceived(placement, 1);
    m_listener->OnHidden(type);
}

// ---------------------------------------------------------------- the banner

float HouseAdverts::ScreenDensity() {
    // The smaller scale counts: 2840 x 1280 pixels give 2.5 and 2, so the density is 2.
    const Vector2 scale = Display::Size() / kCanvasSize;
    return std::min(scale.x, scale.y);
}

void HouseAdverts::CreateBanner(VantorAds::BannerPosition position, bool isAdaptive) {
    static constexpr Vector2 kAnchors[] = {{0, 1},    {0.5f, 1}, {1, 1},    {0.5f, 0.5f}, {0, 0.5f},
                                           {1, 0.5f}, {0, 0},    {0.5f, 0}, {1, 0}};
    PlaceBanner(kAnchors[std::min(static_cast<size_t>(position), std::size(kAnchors) - 1)], Vector2(0),
                isAdaptive);
}

void HouseAdverts::CreateBanner(const Vector2& topLeft, bool isAdaptive) {
    PlaceBanner({0, 1}, {topLeft.x, -topLeft.y}, isAdaptive);
}

void HouseAdverts::PlaceBanner(const Vector2& anchor, const Vector2& offset, bool isAdaptive) {
    if (m_banner) Destroy(m_banner);
    const Ref<HouseAdvertView> view = InstantiateAs<HouseAdvertView>("HouseBanner", GetNode());
    view->Fill(NextSpot());
    view->m_plate->SetAnchor(anchor);
    // With the pivot equal to the anchor the banner stays inside the display: at {1, 0} its bottom
    // right corner lies in the display's.
    view->m_plate->pivot = anchor;
    view->m_plate->position = offset;
    if (isAdaptive) {
        // Anchored to both sides, it takes its width from the display; a size and offset of zero
        // add nothing to that.
        view->m_plate->anchor = {0, anchor.y, 1, anchor.y};
        view->m_plate->position.x = view->m_plate->size.x = 0;
    }
    m_banner = view->GetNode();
    // SetBannerShown may have been called before there was a banner.
    m_banner->SetActive(m_isBannerShown);
    MainThread::Post([self = Ref(this)] {
        if (self) self->m_listener->OnLoaded(AdType::k_banner);
    });
}

void HouseAdverts::SetBannerShown(bool isShown) {
    m_isBannerShown = isShown;
    if (m_banner) m_banner->SetActive(isShown);
}

void HouseAdverts::DestroyBanner() {
    if (m_banner) Destroy(std::exchange(m_banner, nullptr));
    m_isBannerShown = false;
}

// ---------------------------------------------------------------- the view

DESCRIBE(HouseAdvertView, Component) {
    FIELDS(m_plate, m_name, m_slogan, m_secondsLeft, m_car, m_ring, m_painted, m_whileRunning, m_whenDone,
           m_promise, m_endText);
    OPERATIONS(OnClose);
}

void HouseAdvertView::Fill(const HouseAdvertSpot& spot) {
    SetText(m_name, spot.m_name);
    SetText(m_slogan, Localise(spot.m_slogan));
    m_car->SetTexture(Resources::Load<Texture>(spot.m_picture));
    for (const Ref<Image>& image : m_painted) image->SetTint(spot.m_colour);
}

void HouseAdvertView::PromiseNothing() {
    m_promise->SetActive(false);
    m_endText->SetLocalisationKey(LocalisationKeys::BUTTON_CONTINUE);
}

void HouseAdvertView::ShowProgress(float seconds, float length) {
    constexpr float kDriveInSeconds = 0.9f, kDriveInUnits = 900, kRollUnitsPerSecond = 5;
    const float arrival = std::min(seconds / kDriveInSeconds, 1.0f);
    // The car starts 900 units away and slows as it arrives: at 0.45 s it is 900 * 0.5^4 - 5 *
    // 0.45 = 54 units off, at 0.9 s -4.5. It rolls on at 5 units a second until the length is
    // reached, which is -40 for 8 seconds.
    const float away =
        kDriveInUnits * std::pow(1 - arrival, 4.0f) - kRollUnitsPerSecond * std::min(seconds, length);
    m_car->Find<Rectangle>()->slide = {away, 0};

    m_ring->SetFill(std::min(seconds / length, 1.0f));
    // Rounded up, so that 0 doesn't appear before the time is over.
    SetText(m_secondsLeft, std::to_string(static_cast<int>(std::ceil(length - seconds))));
    // The same limit decides on the reward in Play.
    m_whileRunning->SetActive(seconds < length);
    m_whenDone->SetActive(seconds >= length);
}

}  // namespace torvex::game
