/*
 * Reads an animator controller from YAML and finds the value of a track at a given time. Parser
 * goes through parameters, states, transitions and start in that order, since later parts name
 * earlier ones and are stored as indices into them. Content faults go to the report with their
 * line and reading goes on, but a controller without states throws. Track::At is what the animator
 * calls while playing, and it relies on the order of keys that the parser enforces.
 */
#include "engine/animation/clip.h"

#include "core/files.h"

namespace torvex {
namespace {

using Controller = AnimatorController;

// Lives for one ReadAll. Its methods are const yet fill the controller, because made is a
// reference; it and the report must outlive the parser.
struct Parser {
    std::string file;
    const Controller::Report& report;
    Controller& made;

    void Fault(const Yaml& at, const std::string& what) const { report(file, at.line, what); }

    template <class T>
    T Read(const Yaml& from, T otherwise = {}) const {
        // If reading fails, the fallback is returned rather than whatever the reader left in
        // value.
        T value = otherwise;
        YamlReader reader([&](int line, const std::string& what) { report(file, line, what); });
        return reader.Read(from, ShapeOf<T>(), &value) ? value : otherwise;
    }
    void Unknown(const Yaml& at, const std::string& what, const std::string& wanted,
                 const std::vector<std::string>& names) const {
        // With a near name the message ends in a suggestion, as in "a clip has no lenght;
        // length?".
        const auto nearest = NearestName(wanted, names);
        Fault(at, what + " " + wanted + (nearest ? "; " + *nearest + "?" : ""));
    }

    void ReadParameters(const Yaml& from) const {
        // The order in the file gives each parameter its index, which conditions store. All start
        // at 0, and one of an unknown kind is left out.
        static const std::map<std::string_view, Controller::Kind> kinds = {
            {"trigger", Controller::Kind::Trigger},
            {"bool", Controller::Kind::Bool},
            {"int", Controller::Kind::Int},
            {"float", Controller::Kind::Float}};
        for (const auto& [name, kind] : from.entries) {
            const auto known = kinds.find(kind.text);
            if (known == kinds.end())
                Fault(kind, "a parameter is a trigger, bool, int or float");
            else
                made.parameters.push_back({name, known->second});
        }
    }

    // [0.35, 1], [0.35, [0, -40], ExpoOut], [0.35, "#ff8800"]
    void ReadKey(const Yaml& from, Clip::Track& track) const {
        // The value decides how a key is read: a list, a number, a bool, a colour, and otherwise a
        // text. Texts and bools step unless the third item names an easing.
        if (from.items.size() < 2 || from.items.size() > 3)
            return Fault(from, "a key is written as [time, value] or [time, value, easing]");
        Clip::Key key;
        key.time = Read<float>(from.items[0]);
        const Yaml& value = from.items[1];
        char* end = nullptr;
        // A number must fill the whole text: "12" is one, while "12px" stops early and stays a
        // text. The check against the beginning keeps an empty text from counting as 0.
        const float number = std::strtof(value.text.c_str(), &end);
        if (value.kind == Yaml::Kind::Sequence) {
            // Members past the fourth are dropped, and those not given stay 0.
            for (size_t i = 0; i < std::min<size_t>(value.items.size(), 4); ++i)
                key.value[static_cast<int>(i)] = Read<float>(value.items[i]);
        } else if (end != value.text.c_str() && *end == '\0') {
            key.value = Vector4(number);  // a single number counts for all members
        } else if (value.text == "true" || value.text == "false") {
            key.value = Vector4(value.text == "true");
            // On a linear way from 0 to 1, a bool would flip halfway, since writing takes 0.5 and
            // above as true. A step keeps it until its key.
            key.easing = Easing::Step;
        } else if (const auto colour =
                       value.text.starts_with('#') ? Colour::FromHex(value.text) : std::nullopt) {
            key.value = {colour->r, colour->g, colour->b, colour->a};
        } else {
            key.text = value.text;
            key.easing = Easing::Step;
        }
        // Comes last so that a written easing replaces the step chosen above.
        if (from.items.size() == 3) key.easing = Read<Easing>(from.items[2]);
        // Equal times are allowed and make a jump: with the keys [1, 0] and [1, 5], At gives 5
        // from time 1 on. An earlier time would break the search in At, so that key is left out.
        if (!track.keys.empty() && key.time < track.keys.back().time)
            return Fault(from, "keys must follow in time");
        track.keys.push_back(key);
    }

    void ReadEvent(const Yaml& from, Clip& clip) const {
        const Yaml* call = from.Find("call");
        if (!call) return Fault(from, "an event is written as {at: …, call: Component.Operation}");
        Clip::Event event;
        // Without a time the event stays at 0 and fires when the state is entered.
        if (const Yaml* at = from.Find("at")) event.at = Read<float>(*at);
        const size_t dot = call->text.rfind('.');
        // The slash is sought backwards from the last dot. "A/B/Lights.On" gives the path "A/B",
        // the component "Lights" and the operation "On"; without a slash the path is empty.
        const size_t slash = call->text.rfind('/', dot);
        const size_t begin = slash == std::string::npos ? 0 : slash + 1;
        if (dot == std::string::npos) return Fault(*call, "an event calls Component.Operation");
        event.path = call->text.substr(0, slash == std::string::npos ? 0 : slash);
        event.component = call->text.substr(begin, dot - begin);
        event.operation = call->text.substr(dot + 1);
        // Checked while reading, so that a wrong name is reported with its line; CallEvents passes
        // over an unknown component without a word.
        const Type* type = FindType(event.component);
        const Operation* operation = type ? type->FindOperation(event.operation) : nullptr;
        if (!operation)
            return Fault(*call, "there is no operation " + event.component + "." + event.operation);
        if (const Yaml* with = from.Find("with"); with && operation->argument) {
            // The operation knows the type of its argument: make creates an empty one, the reader
            // fills it and box wraps it for the event. If it cannot be read, the event is kept
            // without an argument.
            const std::shared_ptr<void> value = operation->argument->make();
            YamlReader reader([&](int line, const std::string& what) { report(file, line, what); });
            if (reader.Read(*with, *operation->argument, value.get()))
                event.argument = operation->argument->box(value.get());
        }
        clip.events.push_back(std::move(event));
    }

    void ReadClip(const Yaml& from, Clip& clip) const {
        for (const auto& [key, value] : from.entries) {
            if (key == "length") {
                clip.length = Read<float>(value);
            } else if (key == "loop") {
                clip.isLoop = Read<bool>(value);
            } else if (key == "calm") {
                clip.calm = Read<float>(value);
            } else if (key == "curves") {
                for (const auto& [target, keys] : value.entries) {
                    Clip::Track track{target, {}};
                    // The dot belongs to the search, so "Panel:Rectangle.position.y" is a
                    // movement, while a field such as "m_position" is not.
                    for (const char* moved : {".position", ".scale", ".rotation"})
                        track.isMovement |= target.find(moved) != target.npos;
                    for (const Yaml& item : keys.items) ReadKey(item, track);
                    // A track needs at least one valid key, as the length below and At both take a
                    // key without asking.
                    if (!track.keys.empty()) clip.tracks.push_back(std::move(track));
                }
            } else if (key == "events") {
                for (const Yaml& event : value.items) ReadEvent(event, clip);
            } else {
                Unknown(value, "a clip has no", key, {"length", "loop", "calm", "curves", "events"});
            }
        }
        // What is written last still belongs to the clip.
        for (const Clip::Track& track : clip.tracks)
            clip.length = std::max(clip.length, track.keys.back().time);
        // A length of 0.5 with an event at 0.8 becomes 0.8; otherwise the event would never be
        // reached.
        for (const Clip::Event& event : clip.events) clip.length = std::max(clip.length, event.at);
        // Stable, so that events at the same time are called in the order of the file.
        std::stable_sort(clip.events.begin(), clip.events.end(),
                         [](const Clip::Event& a, const Clip::Event& b) { return a.at < b.at; });
    }

    void ReadState(const std::string& name, const Yaml& from) const {
        Controller::State state{name, {}, 1};
        for (const auto& [key, value] : from.entries) {
            if (key == "clip")
                ReadClip(value, state.clip);
            else if (key == "speed")
                state.speed = Read<float>(value, 1);
            else
                Unknown(value, "a state has no", key, {"clip", "speed"});
        }
        made.states.push_back(std::move(state));
    }

    // Gives -1 for an unknown name after reporting it; callers must not store that as a state.
    int StateOf(const Yaml& from) const {
        const int found = made.FindState(from.text);
        std::vector<std::string> names;
        for (const Controller::State& state : made.states) names.push_back(state.name);
        if (found < 0) Unknown(from, "there is no state", from.text, names);
        return found;
    }

    // "TransitionIn", "!IsOpen", "NumStars >= 2"
    void ReadCondition(const Yaml& from, Controller::Transition& transition) const {
        using Test = Controller::Condition::Test;
        // Signs of two characters come first. If ">" were tried before ">=", "NumStars >= 2" would
        // be cut at ">" and leave "= 2" as the number.
        static constexpr std::pair<std::string_view, Test> kTests[] = {
            {">=", Test::GreaterOrEqual}, {"<=", Test::LessOrEqual}, {"==", Test::Equal},
            {"!=", Test::NotEqual},       {">", Test::Greater},      {"<", Test::Less}};
        std::string name = from.text;
        // A bare name keeps this: it holds when the parameter is not 0.
        Controller::Condition condition{0, Test::IsSet, 0};
        for (const auto& [sign, test] : kTests)
            if (const size_t at = name.find(sign); at != name.npos) {
                // The text after the sign is wrapped as a YAML node with the line of the whole
                // condition, so that a bad number is reported at the right place.
                condition = {0, test,
                             Read<float>({.kind = Yaml::Kind::Text,
                                          .text = Trimmed(name.substr(at + sign.size())),
                                          .line = from.line})};
                name = Trimmed(name.substr(0, at));
                break;
            }
        // Comes after the signs, so that a "!=" has already been cut off and only a leading mark
        // negates.
        if (name.starts_with('!')) {
            condition.test = Test::IsNotSet;
            name = name.substr(1);
        }
        const auto parameter = made.FindParameter(name);
        std::vector<std::string> names;
        for (const Controller::Parameter& known : made.parameters) names.push_back(known.name);
        if (!parameter) return Unknown(from, "there is no parameter", name, names);
        condition.parameter = *parameter;
        transition.conditions.push_back(condition);
    }
    static std::string Trimmed(const std::string& text) {
        const size_t from = text.find_first_not_of(' '), to = text.find_last_not_of(' ');
        // Blank text gives an empty one; substr would throw for a start of npos.
        return from == text.npos ? "" : text.substr(from, to - from + 1);
    }

    void ReadTransition(const Yaml& from) const {
        Controller::Transition transition;
        // The default of 0 would name the first state. With -1, a transition whose target is
        // absent or unknown can be told apart and is dropped below.
        transition.to = -1;
        for (const auto& [key, value] : from.entries) {
            if (key == "from") {
                // "any" leaves from at -1. An unknown name gives -1 as well and would then mean
                // any state, so the whole transition is given up instead.
                if (value.text != "any" && (transition.from = StateOf(value)) < 0) return;
            } else if (key == "to") {
                transition.to = StateOf(value);
            } else if (key == "when") {
                if (value.IsText())
                    ReadCondition(value, transition);
                else
                    for (const Yaml& condition : value.items) ReadCondition(condition, transition);
            } else if (key == "after") {
                transition.after = Read<float>(value, 1);
            } else if (key == "blend") {
                transition.blend = Read<float>(value);
            } else {
                Unknown(value, "a transition has no", key, {"from", "to", "when", "after", "blend"});
            }
        }
        if (transition.to < 0) return;
        // With neither a condition nor a time, the transition would hold at once. It waits for the
        // end of the clip instead.
        if (transition.conditions.empty() && !transition.after) transition.after = 1;
        made.transitions.push_back(std::move(transition));
    }

    void ReadAll(const Yaml& root) const {
        if (const Yaml* parameters = root.Find("parameters")) ReadParameters(*parameters);
        if (const Yaml* states = root.Find("states"))
            for (const auto& [name, state] : states->entries) ReadState(name, state);
        // The animator looks up the current state by index without checking for an empty list, so
        // at least one is required.
        if (made.states.empty()) throw ContentError("there are no states");
        if (const Yaml* transitions = root.Find("transitions"))
            for (const Yaml& transition : transitions->items) ReadTransition(transition);
        // An unknown start is reported and falls back to the first state.
        if (const Yaml* start = root.Find("start")) made.start = std::max(StateOf(*start), 0);
    }
};

}  // namespace

const Clip::Key& Clip::Track::At(float time, Vector4& value) const {
    // The first key after the time; the one before it is the last that was reached. Before the
    // first key its value already holds, and after the last key that value stays.
    const auto next = std::find_if(keys.begin(), keys.end(), [&](const Key& key) { return key.time > time; });
    const Key& last = next == keys.begin() ? keys.front() : *(next - 1);
    value = last.value;
    if (next == keys.begin() || next == keys.end()) return last;
    // The divisor is above 0, since last.time is at most the time and next->time is greater. Keys
    // 0 at 0 and 10 at 0.5 give a share of 0.4 at 0.2, so 4 when linear.
    const float share = (time - last.time) / (next->time - last.time);
    value += (next->value - last.value) * Ease(next->easing, share);
    // Texts are not mixed: the caller takes the text of the key last reached.
    return last;
}

Shared<AnimatorController> AnimatorController::FromYaml(const Yaml& root, const std::string& file,
                                                        const Report& report) {
    const auto made = Make<AnimatorController>();
    Parser{file, report, *made}.ReadAll(root);
    return made;
}

Shared<AnimatorController> AnimatorController::FromFile(const std::string& path) {
    // A file that cannot be read is parsed as empty text.
    return FromYaml(ParseYaml(ReadFile(path).value_or(""), path), path, &LogContentError);
}

int AnimatorController::FindState(std::string_view name) const {
    // The first of equal names wins. The index is what m_state and the transitions store.
    for (size_t i = 0; i < states.size(); ++i)
        if (states[i].name == name) return static_cast<int>(i);
    return -1;
}

std::optional<size_t> AnimatorController::FindParameter(std::string_view name) const {
    for (size_t i = 0; i < parameters.size(); ++i)
        if (parameters[i].name == name) return i;
    return std::nullopt;
}

}  // namespace torvex
