// The way to classes of the phone's own side: named classes with static methods and fields. A desktop has none of them;
// a build for phones, and tests, register theirs.
#pragma once

#include "core/value.h"

namespace torvex::game {

class AndroidClass : public Record {
public:
    using Method = std::function<Value(const std::vector<Value>& arguments)>;

    static constexpr const char* kPlayer = "com.torvex.racing.PlayerActivity";  // holds "currentActivity"

    static void Register(const std::string& name, const Shared<AndroidClass>& androidClass);
    static void UnregisterAll() { s_classes.clear(); }
    static bool HasAny() { return !s_classes.empty(); }
    static Shared<AndroidClass> Find(const std::string& name);  // none when the phone's side lacks it
    static Shared<AndroidClass> Get(const std::string& name);   // throws then

    // They throw an Error for a name that the class lacks.
    Value Call(const std::string& method, const std::vector<Value>& arguments = {}) const;
    Value Field(const std::string& name) const;

    std::string name;
    std::map<std::string, Method> methods;
    std::map<std::string, Value> fields;

private:
    static inline std::map<std::string, Shared<AndroidClass>> s_classes;
};

}  // namespace torvex::game
