/*
 * Packs the name of a screen, popup or overlay with its data into the payload of an event, and
 * takes such a payload apart again. DataOf relies on the order that OpenPopup and OpenOverlay keep
 * in their lists: the name first, the data second.
 */
#include "engine/uikit/screens/navigation.h"

#include "core/events/event_router.h"

namespace torvex {

void Navigation::GoToScreen(ScreenNames name, const Value& data) {
    EventRouter::Route(VantorUIEventCode::GoToScreen, EventPayloadGoToScreen{name, data, true});
}

void Navigation::OpenPopup(PopupNames name, const Value& data) {
    // Without data the bare name is sent, not a list of one.
    if (data.IsNothing()) return EventRouter::Route(VantorUIEventCode::OpenPopup, name);
    EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{name, data});
}

void Navigation::ClosePopup(PopupNames name) { EventRouter::Route(VantorUIEventCode::ClosePopup, name); }

void Navigation::CloseAllPopups() { EventRouter::Route(VantorUIEventCode::CloseAllPopups); }

void Navigation::OpenOverlay(OverlayNames name, const Value& data, bool isImmediate) {
    EventRouter::Route(VantorUIEventCode::OpenOverlay, List<Value>{name, data, isImmediate});
}

void Navigation::CloseOverlay(OverlayNames name) {
    EventRouter::Route(VantorUIEventCode::CloseOverlay, name);
}

Value Navigation::DataOf(const Value& payload) {
    const auto list = payload.If<List<Value>>();
    if (!list) return payload;
    // {name, data, isImmediate} gives data; a list with the name alone gives nothing, which the
    // typed DataOf doesn't log.
    return list->Count() > 1 ? (*list)[1] : Value();
}

void Navigation::LogWrongData(const std::string& screen, const Type& expected, const Value& found) {
    const Record* record = found.GetShape()->record ? found.GetShape()->record(found.Data()) : nullptr;
    Debug::LogError("{0} expects {1} but was given {2}; it keeps what it showed.", screen, expected.name,
                    record ? record->GetType().name : std::string(found.TypeName()));
}

}  // namespace torvex
