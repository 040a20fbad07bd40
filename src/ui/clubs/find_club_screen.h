// Where a player without a club finds one: a list to search, the card of the chosen club, and the way to an own club.
#pragma once

#include "engine/uikit/input_field.h"
#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/clubs/club_search.h"

namespace torvex::game {

class ClubItem;
class ClubListScrollRect;
struct ClubSearchFilterData;

class FindClubScreen : public BlurredScreenBase {
    REGISTERED(FindClubScreen)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;

    void OnSearchClub();
    void OnInputFieldSubmitted();
    void OnJoinClub();
    void OnCreateClub();
    void OnReportClub();
    void OnSearchFilter();
    void OnHitMaxHandlers();  // the end of the list has come in sight

private:
    // ---- searching
    void ResetClubSearch();
    void PerformSearch(bool addsPage);
    void AddTerm(const std::string& term);
    void OnSearchReceived(const Value& payload);
    bool IsListed(const TXClub& club) const;
    void SetFetching(bool isFetching, bool hidesList);
    void ShowClubs();
    void OnFilterChanged(const Shared<ClubSearchFilterData>& filter);

    // ---- the chosen club
    void SelectClub(const Shared<TXClub>& club);
    void OnReported(const Value& payload);
    void OnJoined(const Value& payload);

    Ref<ClubItem> m_selectedClubItem;
    Ref<InputField> m_searchInputField;
    Ref<Node> m_clubPointsHeader;  // only during a season
    Ref<ClubListScrollRect> m_clubListScrollRect;
    Ref<Node> m_fetchingClubListContainer, m_clubsNotFoundPanel;
    Ref<Node> m_clubSelectedPanel, m_clubNotSelectedPanel;
    Ref<VantorButton> m_joinClubButton, m_reportClubButton, m_searchClubButton, m_filterClubButton;
    Ref<Image> m_filterClubButtonImage;
    Asset<Sprite> m_filterClubButtonDefaultSprite, m_filterClubButtonActiveSprite;
    int32_t m_resultsPerPage = 25, m_maxNumberOfResults = 200;

    Shared<TXClub> m_clubListing;  // the chosen one
    std::vector<Shared<TXClub>> m_clubList;
    std::optional<ClubSearchBuilder> m_clubSearch;
    Shared<ClubSearchFilterData> m_clubSearchFilterData;  // may be none
    bool m_firstSearch = true;                            // its first club is chosen
    bool m_fetching = false, m_fetchingById = false;
    bool m_searchEndReached = false;
};

}  // namespace torvex::game
