// Checks that a car loads, has its picture taken and goes without a trace: ./play --scene TestCarLoading
#pragma once

#include "engine/object/component.h"

namespace torvex {
class Label;
}

namespace torvex::game {

class CarControllerAsyncLoader;

class TestCarLoading : public Component {
    REGISTERED(TestCarLoading)
public:
    static constexpr double kPatience = 10;  // seconds that a picture may take

    static const Ref<TestCarLoading>& Get() { return m_instance; }
    static bool Exists() { return static_cast<bool>(m_instance); }

    bool IsInitialised() const { return m_initialised; }
    void DoCapture();  // each call loads a car of its own

    void OnCreate() override;
    void OnDestroy() override { m_instance = nullptr; }

private:
    Routine Initialise();
    Routine DoCaptureRoutine();
    Routine TakePicture(Shared<CarControllerAsyncLoader> loader);
    void Tell(const std::string& result) const;

    static inline Ref<TestCarLoading> m_instance;
    Ref<Node> m_testCarPosition;  // the car's parent
    std::string m_testCarVariant;
    Ref<Label> m_resultLabel;  // may be missing
    bool m_initialised = false;
};

}  // namespace torvex::game
