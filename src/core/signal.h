// A list of callbacks. A listener that may be destroyed before the signal passes itself as the target: its
// callbacks are then skipped and removed.
#pragma once

#include "core/error.h"
#include "core/log.h"
#include "core/prelude.h"

namespace torvex {

template <class... A>
class Signal {
public:
    using Function = std::function<void(A...)>;
    using Token = uint64_t;

    Token Add(Function function) { return Insert({std::move(function), nullptr}); }
    template <class T, class M>
    Token Add(T* target, M method) {
        return Insert({[target, method](A... arguments) { (target->*method)(arguments...); },
                       AliveCheckOf(*target), TypeNameOf<T>()});
    }
    void Remove(Token token) {
        std::erase_if(m_handlers, [token](const auto& handler) { return handler.token == token; });
    }

    // Those who listened when it began are called; one that throws is logged and stops nobody.
    void operator()(A... arguments) {
        std::erase_if(m_handlers, [](const auto& handler) { return handler.isAlive && !handler.isAlive(); });
        for (const Handler& handler : std::vector(m_handlers)) {
            if (handler.isAlive && !handler.isAlive()) continue;
            try {
                handler.function(arguments...);
            } catch (const std::exception& error) {
                LogError(std::string("a listener failed: ") + error.what());
            }
        }
    }
    bool HasListeners() const { return !m_handlers.empty(); }

private:
    friend struct EventUtils;
    struct Handler {
        Function function;
        std::function<bool()> isAlive;         // none: as long as it is listed
        std::string_view name = "a function";  // whose it is
        Token token = 0;
    };
    Token Insert(Handler handler) {
        handler.token = ++m_lastToken;
        m_handlers.push_back(std::move(handler));
        return m_lastToken;
    }

    std::vector<Handler> m_handlers;
    Token m_lastToken = 0;
};

}  // namespace torvex
