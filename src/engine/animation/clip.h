// An animation clip: curves over the fields of components, and timed events.
#pragma once

#include "core/easing.h"
#include "engine/object/template.h"

namespace torvex {

struct Clip {
    // A value of up to four numbers; a colour has four. Texts, such as the name of a sprite, change at once.
    struct Key {
        float time = 0;
        Vector4 value{0};
        std::string text;
        Easing easing = Easing::Linear;  // on the way to this key
    };
    // "CanvasGroup.m_alpha", "Panel:Rectangle.position.y", "Panel:Node.scale"
    struct Track {
        std::string target;
        std::vector<Key> keys;
        bool isMovement = false;  // of a place, size or turn
        const Key& At(float time, Vector4& value) const;  // the key that holds the text
    };
    struct Event {
        float at = 0;
        std::string path, component, operation;  // "Glow/CarLights.EnableHeadlights"
        Value argument;
    };

    float length = 0;
    bool isLoop = false;
    std::optional<float> calm;  // for who wants less motion, whatever moves stands as at this time
    std::vector<Track> tracks;
    std::vector<Event> events;  // by time
};

// States of an animator and the ways between them; content/animators.
class AnimatorController : public Resource {
public:
    static constexpr std::string_view kFolder = "animators";
    static Shared<AnimatorController> FromFile(const std::string& path);
    using Report = std::function<void(const std::string& file, int line, const std::string& what)>;
    static Shared<AnimatorController> FromYaml(const Yaml& root, const std::string& file,
                                               const Report& report);

    enum class Kind : uint8_t { Trigger, Bool, Int, Float };
    struct Parameter {
        std::string name;
        Kind kind;
        float value = 0;  // at the start
    };
    struct State {
        std::string name;
        Clip clip;
        float speed = 1;
    };
    struct Condition {
        enum class Test : uint8_t {
            IsSet,
            IsNotSet,
            Equal,
            NotEqual,
            Less,
            Greater,
            LessOrEqual,
            GreaterOrEqual
        };
        size_t parameter;
        Test test = Test::IsSet;
        float value = 0;
    };
    struct Transition {
        int from = -1;  // from any state
        int to = 0;
        std::vector<Condition> conditions;
        std::optional<float> after;  // share of the clip that must have played
        float blend = 0;             // seconds
    };

    std::vector<Parameter> parameters;
    std::vector<State> states;
    std::vector<Transition> transitions;  // the first one that may go, goes
    int start = 0;

    int FindState(std::string_view name) const;  // below 0 for none
    std::optional<size_t> FindParameter(std::string_view name) const;
};

}  // namespace torvex
