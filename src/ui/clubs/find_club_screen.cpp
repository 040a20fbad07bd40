/*
 * Searches for clubs, lists them page by page and lets the player join, report or create one. A
 * search goes from ResetClubSearch, which starts a fresh query, through PerformSearch to the
 * backend; the reply comes back as an event to OnSearchReceived, which filters it into m_clubList
 * and shows it. Scrolling to the end asks for the next page with the same query. While m_fetching
 * is set, further searches by the player are refused, and m_firstSearch makes the first results
 * select a club. A choice in the list arrives as an event and ends in SelectClub.
 */
#include "ui/clubs/find_club_screen.h"

#include "core/letter_case.h"
#include "core/text.h"
#include "engine/input/keys.h"
#include "game/base/analytics.h"
#include "game/base/game_live_config_manager.h"
#include "game/live_events/live_events_manager.h"
#include "game/player/ftue_manager.h"
#include "game/popups/message_popup_data.h"
#include "platform/device/vantor_core.h"
#include "ui/clubs/club_list.h"
#include "ui/clubs/club_popups.h"
#include "ui/clubs/club_screen.h"
#include "ui/clubs/report_popups.h"
#include "ui/clubs/search_filter.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

TXClubManager& Clubs() { return *Game::ClubManager(); }

// Longer than any club's name.
std::string StartOf(const std::string& text) {
    // Counts characters, not bytes, so a letter of several bytes isn't cut in two. With 50 plain
    // letters, rest ends with 10 and the first 40 bytes are returned.
    constexpr int kMostCharacters = 40;
    std::string_view rest = text;
    for (int i = 0; i < kMostCharacters && !rest.empty(); ++i) TakeCharacter(rest);
    return text.substr(0, text.size() - rest.size());
}

// An invitation has the club's id among its words.
std::optional<Guid> FindId(const std::string& text) {
    // Tries each window as long as a printed id: a text 5 bytes longer has 6 starts. A shorter
    // text has none, and the sum in the condition avoids a size that wraps below zero.
    const size_t length = Guid().ToString().size();
    for (size_t start = 0; start + length <= text.size(); ++start)
        if (const auto id = Guid::Parse(text.substr(start, length))) return id;
    return std::nullopt;
}

}  // namespace

DESCRIBE(FindClubScreen, BlurredScreenBase) {
    FIELDS(m_selectedClubItem, m_searchInputField, m_clubPointsHeader, m_clubListScrollRect,
           m_fetchingClubListContainer, m_clubsNotFoundPanel, m_clubSelectedPanel, m_clubNotSelectedPanel,
           m_joinClubButton, m_reportClubButton, m_searchClubButton, m_filterClubButton,
           m_filterClubButtonImage, m_filterClubButtonDefaultSprite, m_filterClubButtonActiveSprite,
           m_resultsPerPage, m_maxNumberOfResults);
    OPERATIONS(OnSearchClub, OnInputFieldSubmitted, OnJoinClub, OnCreateClub, OnReportClub, OnSearchFilter,
               OnHitMaxHandlers);
}

// ---------------------------------------------------------------- opening and closing

void FindClubScreen::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    SetActive(m_clubPointsHeader, Clubs().SeasonLeaderboard()->SeasonActive());
    m_clubSearchFilterData = nullptr;
    if (m_filterClubButtonImage) m_filterClubButtonImage->SetSprite(m_filterClubButtonDefaultSprite);
    if (m_searchInputField) m_searchInputField->SetText("");
    SelectClub(nullptr);

    ResetClubSearch();
    m_fetchingById = false;
    SetFetching(true, true);
    // Sent directly, because m_fetching is already set and PerformSearch would do nothing. The
    // fresh query has no term or filter to add.
    Clubs().NetworkSearchClubs(*m_clubSearch);
}

void FindClubScreen::OnWillTransitionIn() {
    BlurredScreenBase::OnWillTransitionIn();
    SubscribeTo(ClubEventCode::Club_UserClubJoined, &FindClubScreen::OnJoined);
    SubscribeTo(ClubEventCode::Club_SearchReceived, &FindClubScreen::OnSearchReceived);
    SubscribeTo(ClubReportingEventCode::Club_Reported, &FindClubScreen::OnReported);
    SubscribeTo(ClubSeasonLeaderboardEventCode::Club_SeasonUpdated, [this] {
        SetActive(m_clubPointsHeader, Clubs().SeasonLeaderboard()->SeasonActive());
        // Rows read whether the season is active as they are filled, so they are filled again.
        // During a search the reply does that.
        if (!m_fetching) ShowClubs();
    });
    SubscribeTo(GameUIEventCode::FindClub_ClubSelected, [this](const Value& payload) {
        if (const auto club = payload.If<Shared<TXClub>>()) SelectClub(*club);
    });
    SubscribeTo(GameUIEventCode::ClubSearchFilterReset, [this] { OnFilterChanged(nullptr); });
    SubscribeTo(GameUIEventCode::ClubSearchFilterApplied, [this](const Value& payload) {
        if (const auto filter = payload.If<Shared<ClubSearchFilterData>>()) OnFilterChanged(*filter);
    });
    SetHubControlsEnabled(false);
    Game::LiveConfigManager()->SyncWhenAllowed();  // it brings what clubs cost, too
}

void FindClubScreen::OnHasTransitionedIn() {
    BlurredScreenBase::OnHasTransitionedIn();
    // The introduction comes first; a pending leave message stays stored for the next opening.
    if (Game::FTUEManager()->IsCurrentlyInFTUEStep(FTUEStory::Clubs, FTUEStep::ClubsIntroduction))
        return Navigation::OpenPopup(PopupNames::ClubIntroPopup);
    if (!Clubs().HasPendingLeaveMessage()) return;
    const ClubLeaveReason reason = Clubs().PendingLeaveMessage();
    Clubs().ClearPendingLeaveMessage();
    ShowMessage(ClubScreen::LeaveMessage(reason));
}

void FindClubScreen::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    SetHubControlsEnabled(true);
    m_clubListing = nullptr;
    m_clubList.clear();
}

// ---------------------------------------------------------------- searching

void FindClubScreen::ResetClubSearch() {
    m_clubSearch.emplace("", 0, m_resultsPerPage);
    m_clubSearch->SetLocale(ToLower(VantorCore::GetSystemLanguageString()));
    m_firstSearch = true;
    m_searchEndReached = false;
    m_clubList.clear();
}

void FindClubScreen::PerformSearch(bool addsPage) {
    if (m_fetching) return;
    SelectClub(nullptr);
    SetFetching(true, !addsPage);
    const std::string text = m_searchInputField ? m_searchInputField->GetText() : "";
    // The name term is cut, but the id is looked for in the whole text, as an invitation may run
    // past 40 characters.
    const std::string term = StartOf(text);
    // A further page belongs to a name search, even if the player has meanwhile pasted an id.
    const std::optional<Guid> id = addsPage ? std::nullopt : FindId(text);
    m_fetchingById = id.has_value();
    if (id) return Clubs().NetworkSearchClubById(*id);

    // A further page is asked for with the clauses of the first one.
    if (!addsPage) {
        AddTerm(term);
        if (m_clubSearchFilterData) {
            using enum TXClubSearchFilterField;
            const auto atLeast = [](TXClubSearchFilterField field, int32_t least) {
                return ClubSearchFilterRange().AddFilterParam(field, ClubSearchOperator::gte, least);
            };
            // Both limits must hold: with 500 points and 300 trophies, a club with 900 points and
            // 200 trophies is left out.
            m_clubSearch
                ->AddMustIncludeFilter(atLeast(clubPointsTotal, m_clubSearchFilterData->MinClubPoints))
                .AddMustIncludeFilter(atLeast(trophies, m_clubSearchFilterData->MinTrophyAvg));
        }
    }
    Clubs().NetworkSearchClubs(*m_clubSearch);
}

// A single word also finds the names that begin with it.
void FindClubScreen::AddTerm(const std::string& term) {
    std::vector<std::string> words = Split(term, ' ');
    // Two spaces in a row would give an empty word, which must not become a clause.
    std::erase(words, "");
    for (const std::string& word : words)
        m_clubSearch->AddShouldIncludeFilter(
            ClubSearchFilterMatch().AddFilterParam(ClubSearchFilterField::name, word));
    if (words.size() == 1)
        m_clubSearch->AddShouldIncludeFilter(
            ClubSearchFilterWildcard().AddFilterParam(ClubSearchFilterField::name, words.front()));
}

void FindClubScreen::OnSearchReceived(const Value& payload) {
    const auto clubs = payload.If<List<Shared<TXClub>>>().value_or(nullptr);
    // A club asked for by id is shown even if hidden or reported, unlike the finds of a name
    // search.
    for (const Shared<TXClub>& club : clubs)
        if (club && (m_fetchingById || IsListed(*club))) m_clubList.push_back(club);
    // Counts what arrived, not what was kept: with pages of 20, a reply of 20 of which 15 are
    // listed still allows another page, while 19 end the search. The total has a limit of its own.
    m_searchEndReached |= clubs.Count() < m_resultsPerPage || std::ssize(m_clubList) >= m_maxNumberOfResults;
    m_fetchingById = false;
    SetFetching(false, false);
    ShowClubs();
}

// Whether a search may show it. Two pages can bring the same club when others have moved meanwhile.
bool FindClubScreen::IsListed(const TXClub& club) const {
    return !club.hidden && !Clubs().Reporting().IsClubReported(club.clubId) &&
           std::ranges::find(m_clubList, club.clubId, &TXClub::clubId) == m_clubList.end();
}

void FindClubScreen::SetFetching(bool isFetching, bool hidesList) {
    m_fetching = isFetching;
    for (const Ref<VantorButton>& button : {m_reportClubButton, m_searchClubButton, m_filterClubButton})
        SetInteractable(button, !isFetching);
    SetActive(m_fetchingClubListContainer, hidesList);
    if (!hidesList) return;
    SetActive(m_clubListScrollRect, false);
    SetActive(m_clubsNotFoundPanel, false);
}

void FindClubScreen::ShowClubs() {
    SetActive(m_clubsNotFoundPanel, m_clubList.empty());
    SetActive(m_clubListScrollRect, !m_clubList.empty());
    if (m_clubList.empty() || !m_clubListScrollRect) return;
    m_clubListScrollRect->Init(m_clubList);
    // Init cleared the selection; the chosen club gets it back if this same object is still
    // listed.
    if (const auto chosen = std::ranges::find(m_clubList, m_clubListing); chosen != m_clubList.end())
        m_clubListScrollRect->SetSelectedIndex(static_cast<int>(chosen - m_clubList.begin()));
    // Reached with at least one club, so an empty result leaves the flag set. Later pages and
    // season updates stop here and don't jump to the first club.
    if (!std::exchange(m_firstSearch, false)) return;
    if (!m_clubListScrollRect->IsShort()) m_clubListScrollRect->ResetPosition();
    m_clubListScrollRect->SetSelectedIndex(0);
    // SetSelectedIndex marks the row; this event, which the screen itself hears, fills the card
    // and enables joining.
    EventRouter::Route(GameUIEventCode::FindClub_ClubSelected, m_clubList.front());
}

void FindClubScreen::OnHitMaxHandlers() {
    if (m_fetching || !m_clubSearch || m_searchEndReached) return;
    auto clubs = m_clubList;
    clubs.push_back(nullptr);  // turns until the page is there
    // A copy gets the empty entry, so m_clubList holds real clubs alone.
    m_clubListScrollRect->Init(std::move(clubs));
    // With 20 per page the start moves from 0 to 20, then 40. It must move before the search is
    // sent.
    m_clubSearch->SetFromIndex(m_clubSearch->GetFromIndex() + m_resultsPerPage);
    PerformSearch(true);
}

void FindClubScreen::OnSearchClub() {
    // Tested before the reset, which would otherwise empty the list and query of a search still
    // under way.
    if (m_fetching) return;
    ResetClubSearch();
    PerformSearch(false);
}

// Also told when the field loses the keyboard in another way.
void FindClubScreen::OnInputFieldSubmitted() {
    if (Keys::IsPressed("Return") || Keys::IsPressed("Keypad Enter")) OnSearchClub();
}

void FindClubScreen::OnSearchFilter() {
    Navigation::OpenPopup(PopupNames::ClubSearchFilterPopup,
                          Make<ClubSearchFilterPopupData>(m_clubSearchFilterData));
}

void FindClubScreen::OnFilterChanged(const Shared<ClubSearchFilterData>& filter) {
    m_clubSearchFilterData = filter;
    if (m_filterClubButtonImage)
        m_filterClubButtonImage->SetSprite(filter ? m_filterClubButtonActiveSprite
                                                  : m_filterClubButtonDefaultSprite);
    OnSearchClub();
}

// ---------------------------------------------------------------- the chosen club

void FindClubScreen::SelectClub(const Shared<TXClub>& club) {
    m_clubListing = club;
    SetActive(m_clubSelectedPanel, club != nullptr);
    SetActive(m_clubNotSelectedPanel, !club);
    SetInteractable(m_joinClubButton, club != nullptr);
    // RefreshData ignores null, so the card keeps the old club behind the hidden panel.
    if (m_selectedClubItem) m_selectedClubItem->RefreshData(club);
}

void FindClubScreen::OnJoinClub() {
    if (m_clubListing) Clubs().NetworkJoinClub(m_clubListing->clubId);
}

void FindClubScreen::OnCreateClub() { Navigation::GoToScreen(ScreenNames::ClubEditorScreen); }

void FindClubScreen::OnReportClub() {
    if (m_clubListing) ClubReportPopup::OpenFor(Make<ClubPopupData>(m_clubListing));
}

void FindClubScreen::OnReported(const Value& payload) {
    if (!payload.If<bool>().value_or(false) || m_fetching) return;
    // IsListed can't be used here, as it would find each club in this very list and reject them
    // all.
    std::erase_if(m_clubList, [](const Shared<TXClub>& club) {
        return club->hidden || Clubs().Reporting().IsClubReported(club->clubId);
    });
    ShowClubs();
    // Reporting starts from the chosen club, so it is deselected as well.
    SelectClub(nullptr);
}

void FindClubScreen::OnJoined(const Value& payload) {
    switch (payload.If<ClubJoinResult>().value_or(ClubJoinResult::Fail)) {
        case ClubJoinResult::Success:
            Navigation::GoToScreen(ScreenNames::ClubScreen);
            if (!Clubs().SeasonLeaderboard()->SeasonActive()) Game::LiveEventsManager()->SyncWhenAllowed();
            if (!Clubs().IsUserInClub()) return;
            // Opened after the change of screen, so that the welcome lies over the club.
            Navigation::OpenPopup(ClubWelcomePopup::Name(), Make<ClubPopupData>(Clubs().UserClub()->Club));
            return Analytics::Clubs::Join(Clubs().UserClub()->Club);
        // The list showed a club with room that has none, so it is fetched again.
        case ClubJoinResult::Full: OnSearchClub(); return ShowMessage(Key::CLUB_JOIN_FAILED_FULL);
        // The backend knows of a club that the game doesn't, so the game's state is fetched anew.
        case ClubJoinResult::AlreadyJoinedAnother: return Game::ResetAndSync();
        case ClubJoinResult::CriteriaFail: return ShowMessage(Key::CLUB_JOIN_FAILED_CRITERIA_FAIL);
        case ClubJoinResult::Fail: return ShowMessage(Key::CLUB_JOIN_FAILED_DEFAULT);
    }
    ShowMessage(Key::NETWORK_REQUEST_ERROR_MESSAGE);  // a newer backend's result
}

}  // namespace torvex::game
