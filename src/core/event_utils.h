// Inspects and reorders the listeners of a Signal: for debugging, and for listeners that must run first.
#pragma once

#include "core/list.h"
#include "core/signal.h"

namespace torvex {

struct EventUtils {
    // Whose they are, in the order of calling.
    template <class... A>
    static std::vector<std::string> GetHandlers(const Signal<A...>& event) {
        std::vector<std::string> names;
        for (const auto& handler : event.m_handlers)
            if (!handler.isAlive || handler.isAlive()) names.push_back(TypeUtils::Name(handler.name));
        return names;
    }
    template <class... A>
    static int HandlerCount(const Signal<A...>& event) {
        return static_cast<int>(GetHandlers(event).size());
    }
    template <class... A>
    static std::string Inspect(const Signal<A...>& event, std::string_view label) {
        const int count = HandlerCount(event);
        if (count == 0) return Format("There are no event handlers for {0}", label);
        return Format("There {0} {1} for {2}:\n  {3}", Plural(count, "is", "are"), Item(count, "handler"),
                      label, Join(GetHandlers(event), "\n  "));
    }
    // Throws RangeError for a position behind the last one.
    template <class... A>
    static uint64_t InsertHandler(Signal<A...>& event, int position,
                                  typename Signal<A...>::Function handler) {
        auto& handlers = event.m_handlers;
        if (position < 0 || position > std::ssize(handlers))
            throw RangeError(Format("Can't insert handler at position {0} - event only has {1}", position,
                                    Item(std::ssize(handlers), "handler")));
        const auto token = event.Add(std::move(handler));
        std::rotate(handlers.begin() + position, handlers.end() - 1, handlers.end());
        return token;
    }
};

}  // namespace torvex
