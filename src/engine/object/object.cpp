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
        g_generations.push_back(1);
    } else {
        m_slot = g_freeSlots.back();
        g_freeSlots.pop_back();
    }
    m_generation = g_generations[m_slot];
}

Object::~Object() { Die(); }

void Object::Die() {
    if (!IsAlive()) return;
    ++g_generations[m_slot];
    g_freeSlots.push_back(m_slot);
}

const Type& Object::StaticType() {
    static const Type type{.name = "Object", .fullName = "torvex::Object"};
    return type;
}

void LogFailure(const Object* object, std::string_view what, const std::exception& error) {
    if (object)
        Debug::LogException(error, "in {0} of {1}", what, object->Path());
    else
        Debug::LogException(error, "in {0}", what);
}

void Guard(const Object* object, const char* what, const std::function<void()>& run) {
    try {
        run();
    } catch (const std::exception& error) {
        LogFailure(object, what, error);
    }
}

}  // namespace torvex
