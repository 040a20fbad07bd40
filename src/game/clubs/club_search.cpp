/*
 * Gathers the conditions of a club search: a filter collects parameters by field, and the builder
 * adds the finished clauses to the request it holds.
 */
#include "game/clubs/club_search.h"

namespace torvex::game {

void ClubSearchFilter::Set(const std::string& field, const std::string& parameter, const Value& value) {
    // Continues with the parameters the field already has, so bounds add up: gte 1000 and then lt
    // 5000 give {gte: 1000, lt: 5000}. Starting afresh would lose the first.
    JsonObject parameters =
        m_filterObject.Contains(field) ? m_filterObject[field].As<JsonObject>() : JsonObject::New();
    parameters.Set(parameter, value);
    m_filterObject.Set(field, parameters);
}

ClubSearchBuilder::ClubSearchBuilder(const std::string& locale, int32_t fromIndex, int32_t maxResults)
    : m_request{.locale = locale, .fromIndex = fromIndex, .maxResults = maxResults} {}

ClubSearchBuilder& ClubSearchBuilder::AddMustIncludeFilter(const ClubSearchFilter& filter) {
    m_request.mustInclude.push_back(filter.JsonDictionary());
    return *this;
}

ClubSearchBuilder& ClubSearchBuilder::AddShouldIncludeFilter(const ClubSearchFilter& filter) {
    m_request.shouldInclude.push_back(filter.JsonDictionary());
    return *this;
}

ClubSearchBuilder& ClubSearchBuilder::SetLocale(const std::string& locale) {
    // "de-AT" becomes "de". The constructor stores its locale uncut.
    if (!locale.empty()) m_request.locale = locale.substr(0, locale.find('-'));
    return *this;
}

ClubSearchBuilder& ClubSearchBuilder::SetFromIndex(int32_t index) {
    m_request.fromIndex = index;
    return *this;
}

ClubSearchBuilder& ClubSearchBuilder::SetMaxResults(int32_t count) {
    m_request.maxResults = count;
    return *this;
}

}  // namespace torvex::game
