/*
 * Runs two popups, one to filter a list of cars and one to sort it. The filter popup turns its
 * panels off and lets the caller's filters set up the rows they need; taps on chips only route
 * events, and Reset or Apply acts on those filters before its own event goes out. The sort popup
 * keeps the choice in its rows: a tapped row changes its own direction and routes SortSelected,
 * the popup then clears the other rows, and Apply reads the row that is still on. Reset and Apply
 * both close their popup.
 */
#include "ui/garage/list_popups.h"

#include "engine/uikit/widgets/ui_tag.h"
#include "game/data/races/race_database.h"
#include "ui/kit/palette.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/item_icons.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// The chips follow this order, and a class that is not listed here gets none.
constexpr CarClass kClasses[] = {CarClass::Road, CarClass::OffRoad, CarClass::Buggy, CarClass::TracksAndLaps,
                                 CarClass::Italy};

template <class State>
struct StateChip {
    Ref<FilterChip> chip;
    State state;
    Key label;
};

// At most one of the two is on. Tapping that one clears the choice.
template <class State>
void SetupEitherOr(GameUIEventCode event, State applied, StateChip<State> a, StateChip<State> b) {
    // Each pass takes one chip as its own and the other as its rival, so both get the same
    // behaviour. With Unlocked on, a tap on Locked turns Unlocked off and routes Locked; a second
    // tap on Locked routes None.
    for (const auto& [own, other] : {std::pair(a, b), std::pair(b, a)}) {
        own.chip->Setup(Localise(own.label), nullptr, [event, own, other] {
            // Select runs no click handler, so clearing the other chip does not route a second
            // event.
            other.chip->Select(false);
            // The chip has already toggled when this handler runs, so IsSelected gives the state
            // after the tap.
            EventRouter::Route(event, own.chip->IsSelected() ? own.state : State::None);
        });
        own.chip->Select(applied == own.state);
    }
}

}  // namespace

DESCRIBE(FilterChip, Component) {
    FIELDS(m_button, m_label, m_icon, m_tick);
    OPERATIONS(OnButtonClicked);
}
DESCRIBE(CarFilterElement, Component) {
    FIELDS(m_tierPanel, m_rarityPanel, m_carClassPanel, m_divider, m_carUnlockedPanel, m_carUniquenessPanel,
           m_unlocked, m_locked, m_unique, m_duplicate);
}
DESCRIBE(CarFilterPopupData, VantorPopupData) {}
DESCRIBE(CarFilterPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_carFilterElement);
    OPERATIONS(OnResetClicked, OnApplyClicked);
}
DESCRIBE(CarSortElement, Component) {
    FIELDS(m_button, m_check, m_label, m_labelKey, m_carSortValueType);
    OPERATIONS(OnClicked);
}
DESCRIBE(CarSortPopupData, VantorPopupData) {}
DESCRIBE(CarSortPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_carSortElements);
    OPERATIONS(OnResetClicked, OnApplyClicked);
}

// ---------------------------------------------------------------- filtering

void FilterChip::Setup(const std::string& label, const Shared<Sprite>& icon,
                       std::function<void()> onClicked) {
    // Text and icon are both set on each call, so an empty label or a null icon also hides what an
    // earlier call has shown.
    SetActive(m_label, !label.empty());
    SetText(m_label, label);
    SetActive(m_icon, icon != nullptr);
    SetSprite(m_icon, icon);
    m_onClicked = std::move(onClicked);
}

// Keeps the flag, the button and the tick in step. It tells nobody, so code can set a chip without
// setting off its handler.
void FilterChip::Select(bool isSelected) {
    m_isSelected = isSelected;
    m_button->SetSelected(isSelected);
    SetActive(m_tick, isSelected);
}

void FilterChip::OnButtonClicked() {
    // The toggle must come before the handler, because handlers may ask IsSelected for the new
    // state.
    Select(!m_isSelected);
    if (m_onClicked) m_onClicked();
}

// The Setup methods mostly turn panels on, so this has to run before the filters set up theirs;
// otherwise rows of an earlier set would stay visible.
void CarFilterElement::DisableFilterPanels() {
    for (const Ref<Node>& panel :
         {m_tierPanel, m_rarityPanel, m_carClassPanel, m_divider, m_carUnlockedPanel, m_carUniquenessPanel})
        SetActive(panel, false);
}

void CarFilterElement::SetupTierFilters(const List<int32_t>& applied) {
    std::vector<int32_t> tiers;
    // Counts down, so the highest tier comes first: a highest count of 3 gives 3, 2, 1. A count of
    // 0 gives no chips, though the panel is still turned on.
    for (int32_t tier = TierDatabase::HighestInClassTierCount(); tier > 0; --tier) tiers.push_back(tier);
    SetActive(m_tierPanel, true);
    FillRows<FilterChip>(m_tierPanel, "TierChip", tiers, [&](FilterChip& chip, int32_t tier) {
        // The click handler outlives this call, so it keeps its own copy of the tier, while the
        // outer function may refer to the locals.
        chip.Setup("", SpritesPalette::GetTierSprite(tier),
                   [tier] { EventRouter::Route(GameUIEventCode::TierSelected, tier); });
        // Setup leaves the selected state alone, so it is set here for each chip, on or off.
        chip.Select(std::ranges::count(applied, tier) > 0);
        chip.Find<UITag>()->SetCustomTag(Format("FilterButtonTier{0}", tier));
    });
}

// Rarity chips route TierSelected just as tier chips do, with a plain number, so with both panels
// up a 3 could mean either. The tier panel is therefore turned off here, but a later call to
// SetupTierFilters would turn it on again.
void CarFilterElement::SetupRarityFilters(const List<int32_t>& applied) {
    SetActive(m_tierPanel, false);
    SetActive(m_rarityPanel, true);
    const int32_t rarities[] = {5, 4, 3, 2, 1};
    FillRows<FilterChip>(m_rarityPanel, "FilterChip", rarities, [&](FilterChip& chip, int32_t rarity) {
        chip.Setup(RarityNameOf(rarity), nullptr,
                   [rarity] { EventRouter::Route(GameUIEventCode::TierSelected, rarity); });
        chip.Select(std::ranges::count(applied, rarity) > 0);
    });
}

void CarFilterElement::SetupCarClassFilters(const List<CarClass>& applied) {
    std::vector<CarClass> classes;
    // A class without a visible car is left out, so its chip cannot lead to an empty choice.
    std::ranges::copy_if(kClasses, std::back_inserter(classes), [](CarClass carClass) {
        return CarDatabase::GetNumByCarClassVisible(carClass) > 0;
    });

    SetActive(m_carClassPanel, true);
    FillRows<FilterChip>(m_carClassPanel, "ClassChip", classes, [&](FilterChip& chip, CarClass carClass) {
        chip.Setup(CarClassName(carClass), SpritesPalette::GetCarClassButtonSprite(carClass),
                   [carClass] { EventRouter::Route(GameUIEventCode::CarClassSelected, carClass); });
        chip.Select(std::ranges::count(applied, carClass) > 0);
        chip.Find<UITag>()->SetCustomTag("FilterButtonCarClass" + NameOf(carClass));
    });
    UpdateDivider();
}

void CarFilterElement::SetupCarUnlockedLockedFilter(UnlockedLockedFilterState applied) {
    using State = UnlockedLockedFilterState;
    SetActive(m_carUnlockedPanel, true);
    SetupEitherOr<State>(GameUIEventCode::UnlockedLockedFilterSelected, applied,
                         {m_unlocked, State::Unlocked, Key::OFFER_UNLOCKED},
                         {m_locked, State::Locked, Key::LOCKED});
    UpdateDivider();
}

void CarFilterElement::SetupCarUniquenessFilter(UniquenessFilterState applied) {
    using State = UniquenessFilterState;
    SetActive(m_carUniquenessPanel, true);
    SetupEitherOr<State>(GameUIEventCode::UniquenessFilterSelected, applied,
                         {m_unique, State::Unique, Key::CAR_FILTER_UNIQUES},
                         {m_duplicate, State::Duplicate, Key::CAR_FILTER_DUPLICATES});
    UpdateDivider();
}

// The divider needs the class panel and at least one of the two state panels. Each method that
// shows one of these three calls this after turning its panel on, so the filters may come in any
// order: the last call sees them all.
void CarFilterElement::UpdateDivider() {
    SetActive(m_divider, m_carClassPanel->IsActiveSelf() &&
                             (m_carUnlockedPanel->IsActiveSelf() || m_carUniquenessPanel->IsActiveSelf()));
}

void CarFilterPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    // Without data the popup keeps the filters and panels it had.
    if (!m_popupData) return;
    m_carFilters = m_popupData->m_carFilters;
    m_carFilterElement->DisableFilterPanels();
    if (m_carFilters) m_carFilters->SetupCarFilterElement(*m_carFilterElement);
}

void CarFilterPopup::OnResetClicked() {
    // The filters change before the event goes out, so that its listeners find them already reset.
    // Apply below keeps the same order.
    if (m_carFilters) m_carFilters->Reset();
    EventRouter::Route(GameUIEventCode::ResetFilter);
    Close();
}

void CarFilterPopup::OnApplyClicked() {
    if (m_carFilters) m_carFilters->Apply();
    EventRouter::Route(GameUIEventCode::FilterApplied);
    Close();
}

// ---------------------------------------------------------------- sorting

void CarSortElement::Setup(CarSortSelectionType direction) {
    m_carSortSelectionType = direction;
    const bool isActive = direction != CarSortSelectionType::None;
    // For None this picks the descending text, but the label then leaves the direction out.
    const Key way = direction == CarSortSelectionType::Ascending ? Key::CAR_SORT_POPUP_ASCENDING_LABEL
                                                                 : Key::CAR_SORT_POPUP_DESCENDING_LABEL;
    SetText(m_label,
            isActive ? Format("{0} ({1})", Localise(m_labelKey), Localise(way)) : Localise(m_labelKey));
    SetActive(m_check, isActive);
    m_button->SetSelected(isActive);
}

void CarSortElement::OnClicked() {
    using enum CarSortSelectionType;
    Setup(m_carSortSelectionType == None         ? Descending
          : m_carSortSelectionType == Descending ? Ascending
                                                 : None);
    // The row sends itself, after its direction has changed, so that the popup knows which one to
    // leave alone.
    EventRouter::Route(GameUIEventCode::SortSelected, Ref<CarSortElement>(this));
}

void CarSortPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    const CarSort sort = m_popupData->m_sort;
    // Only the row whose key is in force gets a direction. With PP descending, the PP row is set
    // to Descending and the others to None.
    for (const Ref<CarSortElement>& row : m_carSortElements)
        row->Setup(row->Sort().key == sort.key ? sort.direction : CarSortSelectionType::None);
}

void CarSortPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::SortSelected, &CarSortPopup::OnSortSelected);
}

void CarSortPopup::OnSortSelected(const Value& payload) {
    const auto tapped = payload.If<Ref<CarSortElement>>();
    if (!tapped)
        return Debug::LogError("CarSortPopup:OnSortSelected expected to receive a CarSortElement parameter!");
    // The tapped row has already changed itself and must be skipped, or its tap would be undone.
    // Setup routes no event, so clearing the others does not lead back here.
    for (const Ref<CarSortElement>& row : m_carSortElements)
        if (row != *tapped) row->Setup(CarSortSelectionType::None);
}

void CarSortPopup::OnApplyClicked() {
    CarSort sort;
    // OnSortSelected leaves at most one row on. If all are off, the default CarSort is sent; were
    // several on, the last would win.
    for (const Ref<CarSortElement>& row : m_carSortElements)
        if (row->Sort().direction != CarSortSelectionType::None) sort = row->Sort();
    // The list has a fixed order, key first and direction second, which receivers have to follow.
    EventRouter::Route(GameUIEventCode::SortApplied, List<Value>{sort.key, sort.direction});
    Close();
}

void CarSortPopup::OnResetClicked() {
    // The rows are not touched here; RefreshContent sets them again from the sort it is given.
    EventRouter::Route(GameUIEventCode::ResetSort);
    Close();
}

namespace {

const ScreenSample kFilter({.name = PopupNames::CarFilterPopup, .data = [] {
                                const auto filters = Make<CarFilters>();
                                filters->Register(Make<TierCarFilter>())
                                    .Register(Make<CarClassCarFilter>())
                                    .Register(Make<UnlockedLockedCarFilter>())
                                    .Register(Make<UniquenessCarFilter>());
                                return Make<CarFilterPopupData>(filters);
                            }});
// Shares its name with the sample above, so the variant tells them apart. Its only filter is the
// one for rarity.
const ScreenSample kAugmentFilter({.name = PopupNames::CarFilterPopup, .variant = "augments", .data = [] {
                                       const auto filters = Make<CarFilters>();
                                       filters->Register(Make<RarityFilter>());
                                       return Make<CarFilterPopupData>(filters);
                                   }});
const ScreenSample kSort(
    {.name = PopupNames::CarSortPopup, .data = [] {
         return Make<CarSortPopupData>(CarSort{CarSortValueType::PP, CarSortSelectionType::Descending});
     }});

}  // namespace

}  // namespace torvex::game
