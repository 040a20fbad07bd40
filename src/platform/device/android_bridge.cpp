/*
 * A registry for the whole program maps names to objects, whose methods and fields are then looked
 * up by string when they are used. A class must be registered before Get, which throws where Find
 * gives null.
 */
#include "platform/device/android_bridge.h"

#include "core/format.h"

namespace torvex::game {

void AndroidClass::Register(const std::string& name, const Shared<AndroidClass>& androidClass) {
    // Changes the caller's object too, so one registered under two names carries the later name in
    // its errors.
    androidClass->name = name;
    s_classes[name] = androidClass;
}

Shared<AndroidClass> AndroidClass::Find(const std::string& name) {
    const auto found = s_classes.find(name);
    return found == s_classes.end() ? nullptr : found->second;
}

Shared<AndroidClass> AndroidClass::Get(const std::string& name) {
    if (const Shared<AndroidClass> found = Find(name)) return found;
    throw Error(Format("The device has no class {0}", name));
}

Value AndroidClass::Call(const std::string& method, const std::vector<Value>& arguments) const {
    const auto found = methods.find(method);
    if (found == methods.end()) throw Error(Format("{0} has no method {1}", name, method));
    return found->second(arguments);
}

Value AndroidClass::Field(const std::string& field) const {
    const auto found = fields.find(field);
    if (found == fields.end()) throw Error(Format("{0} has no field {1}", name, field));
    return found->second;
}

}  // namespace torvex::game
