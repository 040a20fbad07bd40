// A search for clubs, built step by step.
//
//     ClubSearchBuilder search("de", 0, 20);
//     search.AddMustIncludeFilter(ClubSearchFilterRange().AddFilterParam(TXClubSearchFilterField::clubPointsTotal,
//                                                                        ClubSearchOperator::gte, 1000));
//     Game::ClubManager()->NetworkSearchClubs(search);
#pragma once

#include "game/data/api/clubs.h"

namespace torvex::game {

ENUM(ClubSearchFilterField, int32_t, description, lastActive, locale, name, numMembers, ownerId, region)
ENUM(TXClubSearchFilterField, int32_t, clubPointsTotal, minTier, trophies, iconName)
ENUM(ClubSearchOperator, int32_t, gt, gte, lt, lte)

// One clause: its kind, and what each field must be like.
class ClubSearchFilter {
public:
    JsonObject JsonDictionary() const { return {{m_filterName, m_filterObject}}; }

protected:
    explicit ClubSearchFilter(const char* name) : m_filterName(name) {}
    void Set(const std::string& field, const std::string& parameter, const Value& value);

private:
    const char* m_filterName;
    JsonObject m_filterObject = JsonObject::New();
};

// All words of a text, in any order.
class ClubSearchFilterMatch : public ClubSearchFilter {
public:
    ClubSearchFilterMatch() : ClubSearchFilter("match") {}
    template <DescribedEnum Field>
    ClubSearchFilterMatch& AddFilterParam(Field field, const std::string& text) {
        Set(NameOf(field), "query", text);
        return *this;
    }
};

// Bounds; several may hold for one field.
class ClubSearchFilterRange : public ClubSearchFilter {
public:
    ClubSearchFilterRange() : ClubSearchFilter("range") {}
    template <DescribedEnum Field>
    ClubSearchFilterRange& AddFilterParam(Field field, ClubSearchOperator op, const Value& bound) {
        Set(NameOf(field), NameOf(op), bound);
        return *this;
    }
};

// Exactly this text or number.
class ClubSearchFilterTerm : public ClubSearchFilter {
public:
    ClubSearchFilterTerm() : ClubSearchFilter("term") {}
    template <DescribedEnum Field>
    ClubSearchFilterTerm& AddFilterParam(Field field, const Value& value) {
        Set(NameOf(field), "value", value);
        return *this;
    }
};

// How a text begins.
class ClubSearchFilterWildcard : public ClubSearchFilter {
public:
    ClubSearchFilterWildcard() : ClubSearchFilter("wildcard") {}
    template <DescribedEnum Field>
    ClubSearchFilterWildcard& AddFilterParam(Field field, const std::string& text) {
        Set(NameOf(field), "value", text + "*");
        return *this;
    }
};

class ClubSearchBuilder {
public:
    ClubSearchBuilder(const std::string& locale, int32_t fromIndex, int32_t maxResults);

    ClubSearchBuilder& AddMustIncludeFilter(const ClubSearchFilter& filter);
    ClubSearchBuilder& AddShouldIncludeFilter(const ClubSearchFilter& filter);
    ClubSearchBuilder& SetLocale(
        const std::string& locale);  // without its region; an empty one changes nothing
    ClubSearchBuilder& SetFromIndex(int32_t index);
    ClubSearchBuilder& SetMaxResults(int32_t count);
    int32_t GetFromIndex() const { return m_request.fromIndex; }
    const SearchClubsRequest& Request() const { return m_request; }

private:
    SearchClubsRequest m_request;
};

}  // namespace torvex::game
