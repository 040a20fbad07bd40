// Reads the payloads of the events that bring the player's state. A wrong one is logged and gives none.
#pragma once

#include "core/debug.h"
#include "core/json.h"

namespace torvex::game {

template <class T>
Shared<T> RecordPayload(const Value& payload, const char* error) {
    const Shared<T> record = payload.If<Shared<T>>().value_or(nullptr);
    if (!record) Debug::LogError(error);
    return record;
}

// Without the entries that are none.
template <class T>
List<Shared<T>> ListPayload(const Value& payload, const char* error) {
    const List<Shared<T>> list = payload.If<List<Shared<T>>>().value_or(nullptr);
    if (list.Exists())
        std::erase(list.All(), nullptr);
    else
        Debug::LogError(error);
    return list;
}

// The backend's response to a store purchase, from IAP_ValidationSucceeded.
inline JsonObject StorePurchaseResponse(const Value& payload, const char* manager) {
    const List<Value> parts = payload.If<List<Value>>().value_or(nullptr);
    if (parts.Count() != 2) {
        Debug::LogError(
            "{0}:OnIAPValidationSucceeded - expected to receive a object[] containing a string and a "
            "Dictionary<string,object>.",
            manager);
        return nullptr;
    }
    const JsonObject response = parts[1].If<JsonObject>().value_or(nullptr);
    if (!response.Exists())
        Debug::LogError("{0}:OnIAPValidationSucceeded - Dictionary<string,object> is null.", manager);
    return response;
}

}  // namespace torvex::game
