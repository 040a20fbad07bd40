/*
 * Gives each object a slot in a shared table of generations, which is how a Ref can tell that its
 * target has died. The constructor takes a free slot or adds one, and Die moves its generation on
 * and gives it back. The rest contains failures: Guard catches an exception and LogFailure writes
 * it, more rarely as it repeats.
 */
#include "engine/object/object.h"

#include "core/debug.h"

namespace torvex {
namespace {

std::vector<uint32_t> g_freeSlots;
uint64_t g_lastSerial = 0;

}  // namespace

std::vector<uint32_t> Object::g_generations;

Object::Object() : m_serial(++g_lastSerial) {
    if (g_freeSlots.empty()) {
        m_slot = static_cast<uint32_t>(g_generations.size());
        // Generations begin at 1, so that the key of the first object in slot 0 isn't 0, which
        // stands for none.
        g_generations.push_back(1);
    } else {
        m_slot = g_freeSlots.back();
        g_freeSlots.pop_back();
    }
    m_generation = g_generations[m_slot];
}

Object::~Object() { Die(); }

void Object::Die() {
    // Die may come before the destructor, which calls it again. Without this check the second call
    // would list the slot twice and could end the object that has taken it since.
    if (!IsAlive()) return;
    ++g_generations[m_slot];
    g_freeSlots.push_back(m_slot);
}

const Type& Object::StaticType() {
    static const Type type{.name = "Object", .fullName = "torvex::Object"};
    return type;
}

namespace {

// What fails in every frame would fill the log: its first ten reports are written, then the 100th, the 1,000th…
int64_t CountFailure(const std::string& report) {
    static std::mutex lock;
    static std::unordered_map<std::string, int64_t> counts;
    const std::lock_guard guard(lock);
    return ++counts[report];
}
// The number must be positive: 0 would never leave the loop.
bool IsPowerOfTen(int64_t number) {
    while (number % 10 == 0) number /= 10;
    return number == 1;
}

}  // namespace

void LogFailure(const Object* object, std::string_view what, const std::exception& error) {
    const std::string where = object ? Format("in {0} of {1}", what, object->Path()) : Format("in {0}", what);
    // Counted by place and message together, so the same error in another object starts its own
    // count.
    const int64_t times = CountFailure(where + error.what());
    if (times <= 10)
        Debug::LogException(error, "{0}", where);
    else if (IsPowerOfTen(times))
        Debug::LogError("{0} times until now {1}: {2}", times, where, error.what());
}

// Catches only what derives from std::exception; anything else passes through to the caller.
void Guard(const Object* object, const char* what, const std::function<void()>& run) {
    try {
        run();
    } catch (const std::exception& error) {
        LogFailure(object, what, error);
    }
}

}  // namespace torvex
