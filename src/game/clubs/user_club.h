// The club that the player is in, and how a club's badge looks.
#pragma once

#include "engine/resource/resources.h"
#include "game/data/api/club_socket.h"
#include "game/data/wire/clubs.h"

namespace torvex::game {

struct TXUserClub : Record {
    REGISTERED(TXUserClub)
public:
    using Members = Dictionary<Guid, Shared<ClubMember>>;

    Shared<TXClub> Club;
    Members ClubMembers;  // by their ids; none until the first list arrives
    int64_t TotalClubPoints = 0;

    ClubMemberRole Role() const;                       // the player's own
    List<Shared<ClubMember>> ClubMembersList() const;  // may be none
    Shared<ClubMember> FindMember(const Guid& id) const;

    void UpdateClubMembers(const List<Shared<ClubMember>>& members);
    void UpdateClubMembersStatus(const List<Shared<ClubMemberStatusObject>>& statuses);
    void UpdateClubMembersLeaderboard(const List<Shared<ClubLeaderboardEntryObject>>& entries);
    void UpdateClubMembersLeaderboardDeltas(const ClubLeaderboardDeltasMessage& deltas);
    void AddClubMember(const Shared<ClubMember>& member);
    void RemoveClubMember(const Guid& id);  // his points leave the total, too
};

// What the badge widgets and editors work on.
struct ClubIcon : Record {
    REGISTERED(ClubIcon)
public:
    static constexpr const char *kDefaultBackground = "Event_backing_01",
                                *kDefaultClubIcon = "V2_big_map_icon_daily";

    ClubIcon() = default;
    explicit ClubIcon(const Shared<TXClub>& club) { UpdateData(*club); }
    explicit ClubIcon(const Shared<TXGlobalLeaderboardClubEntry>& entry) { UpdateData(*entry); }

    std::string backgroundName = kDefaultBackground;
    Colour backgroundColor{0, 1, 1, 1};
    std::string iconName = kDefaultClubIcon;
    Colour iconColor{0, 0, 0, 1};

    // From a club, or from whatever else carries its badge. A missing colour is white.
    template <class T>
    void UpdateData(const T& source) {
        const auto colour = [](const Shared<ColorDto>& c) { return c ? c->ToColor() : Colour{1, 1, 1, 1}; };
        backgroundName = OrEmpty(source.backgroundName);
        backgroundColor = colour(source.backgroundColor);
        iconName = OrEmpty(source.iconName);
        iconColor = colour(source.iconColor);
    }
};

// What a badge may be made of; content/data/ClubSettings.yaml.
class ClubSettings : public DataAsset {
    REGISTERED(ClubSettings)
public:
    const std::vector<std::string>& AvailableIconBackgrounds() const { return m_availableIconBackground; }
    const std::vector<std::string>& AvailableIconForegrounds() const { return m_availableIconForegrounds; }
    const std::vector<Colour>& AvailableIconBackgroundColorPalete() const {
        return m_availableIconBackgroundColorPalete;
    }
    const std::vector<Colour>& AvailableIconForegroundColorPalete() const {
        return m_availableIconForegroundColorPalete;
    }

private:
    std::vector<std::string> m_availableIconBackground, m_availableIconForegrounds;  // pictures
    std::vector<Colour> m_availableIconBackgroundColorPalete, m_availableIconForegroundColorPalete;
};

}  // namespace torvex::game
