/*
 * Reports the two ways in which a payload can fail to fit its record; FromPayload decides how to
 * go on.
 */
#include "core/events/event_payload.h"

#include "core/debug.h"

namespace torvex::detail {

void LogWrongPayload(std::string_view reader, std::string_view record, int numItems, const Value& found) {
    // A list is described by its length, because then the count was wrong and not the type.
    const auto items = found.If<List<Value>>();
    Debug::LogError("{0} expects {1} in a list of {2}, but was given {3}; it ignores that.", reader, record,
                    numItems,
                    items ? Format("a list of {0}", items->Count()) : std::string(found.TypeName()));
}

void LogWrongItem(std::string_view reader, std::string_view record, int index, std::string_view expected,
                  const Value& found) {
    // The index counts from 0, in the order of kItems.
    Debug::LogError("{0}: item {1} of {2} is {3}, expected {4}; it counts as absent.", reader, index, record,
                    found.TypeName(), expected);
}

}  // namespace torvex::detail
