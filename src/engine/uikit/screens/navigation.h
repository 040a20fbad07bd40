// Opens and closes screens, popups and overlays. Each function routes the event that the screen manager listens for.
//
//     Navigation::OpenPopup(PopupNames::MessagePopup, Make<MessagePopupData>(LocalisationKeys::FUEL_FULL));
#pragma once

#include "engine/uikit/screens/names.h"

namespace torvex {

class Navigation {
public:
    static void GoToScreen(ScreenNames name, const Value& data = {});
    static void OpenPopup(PopupNames name, const Value& data = {});
    static void ClosePopup(PopupNames name);
    static void CloseAllPopups();
    static void OpenOverlay(OverlayNames name, const Value& data = {}, bool isImmediate = false);
    static void CloseOverlay(OverlayNames name);

    // For RefreshContent: what the screen was opened with. It comes alone, or behind the screen's name.
    static Value DataOf(const Value& payload);
    // The same where it is a record. One of another type is logged.
    template <class T>
    static Shared<T> DataOf(const Value& payload, const std::string& screen) {
        const Value data = DataOf(payload);
        if (const auto record = data.If<Shared<T>>()) return *record;
        if (!data.IsNothing()) LogWrongData(screen, T::StaticType(), data);
        return nullptr;
    }

private:
    static void LogWrongData(const std::string& screen, const Type& expected, const Value& found);
};

}  // namespace torvex
