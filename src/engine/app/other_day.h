// A run on another day: the clock's date goes on from there, also that of the backend that the game starts.
#pragma once

#include "core/date.h"

namespace torvex {

struct OtherDay {
    static void Set(const DateTime& date);
    static double SecondsAhead();  // of the machine's own clock; 0 unless a day was set
};

}  // namespace torvex
