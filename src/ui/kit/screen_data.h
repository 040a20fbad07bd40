// What a screen was opened with. It comes by itself, or behind the screen's name.
#pragma once

#include "core/list.h"
#include "core/value.h"

namespace torvex::game {

inline Value ScreenDataOf(const Value& payload) {
    const auto list = payload.If<List<Value>>();
    return list && list->Exists() && list->Count() > 1 ? (*list)[1] : payload;
}

}  // namespace torvex::game
