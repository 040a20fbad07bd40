/*
 * Reads node trees from YAML once and builds them as often as asked. FromYaml lets Parser check
 * names and types and turn the text into a tree of Items, whose field values are stored by byte
 * offset; Build then makes the nodes, copies the values in and connects references in a second
 * pass, once their targets exist. A fault is reported with file and line and its part left out,
 * while the rest still loads. For LoadTemplate, a worker parses text ahead into g_parsed, guarded
 * by a mutex, and FromFile takes it from there.
 */
#include "engine/object/template.h"

#include <mutex>
#include <set>

#include "core/files.h"
#include "core/log.h"
#include "engine/app/clock.h"
#include "engine/app/main_thread.h"
#include "engine/object/layers.h"
#include "engine/object/lifecycle.h"
#include "engine/object/node_path.h"
#include "engine/resource/loaded.h"
#include "engine/uikit/styles.h"

namespace torvex {

// A field with its value, ready to be copied. References are wired once the whole tree stands.
struct FieldValue {
    size_t offset;  // from the start of the component
    const Shape* shape;
    std::shared_ptr<void> value;
};

// A reference as it was written, kept as text because the node doesn't exist at parse time.
// Connect starts at the component, adds offset to reach the field and follows trail to the place
// inside it, such as one entry of a list.
struct Wire {
    size_t offset;
    Trail trail;  // inside the field
    const Shape* shape;
    std::string path;       // of the node
    std::string component;  // its type; empty when the field's own type tells
    int line;
};

// What to set in one component, both for one that an item adds and for one that it changes in a
// nested template.
struct Template::ComponentSpec {
    const Type* type = nullptr;
    bool isEnabled = true;
    std::vector<FieldValue> fields;
    std::vector<Wire> wires;
};

struct Template::Item {
    // A change of a node in the nested template.
    template <class What>
    struct Change {
        std::string path;
        int line;
        What what;
    };

    std::string name, tag;
    int layer = 0;
    bool hasLayer = false;
    // An empty optional means that nothing was written, so Place leaves the node's value alone;
    // with a nested template that is the value it was built with.
    std::optional<bool> isActive;
    std::optional<Vector3> position, scale;
    std::optional<Quaternion> rotation;
    std::vector<ComponentSpec> components;
    std::vector<Item> children;
    bool isSlot = false;  // other templates may put children into it

    Shared<Template> nested;                       // this node is another template, with changes
    std::vector<Change<ComponentSpec>> changes;    // fields of one component
    std::vector<Change<Item>> nodeChanges;         // of these items, only place and activation count
    std::vector<Change<std::vector<Item>>> slots;  // children for its slots
    std::string file;

    // Of a top node: its slots by name, and what it sets in components that the templates extending it add.
    std::map<std::string, std::string> slotPaths;
    std::vector<std::pair<const Type*, Yaml>> defaults;
};

namespace {

Template::Report g_report;

using Item = Template::Item;
using ComponentSpec = Template::ComponentSpec;

struct Parser {
    std::string file;
    Template::Report report;
    const Item& (*topOf)(const Template&);

    void Fault(const Yaml& at, const std::string& what) const { report(file, at.line, what); }

    template <class T>
    std::optional<T> ReadAs(const Yaml& from) const {
        T value{};
        YamlReader reader([&](int line, const std::string& what) { report(file, line, what); });
        return reader.Read(from, ShapeOf<T>(), &value) ? std::optional(value) : std::nullopt;
    }

    // "Glow/CarLights.EnableHeadlights": node path, component and operation.
    static std::array<std::string, 3> SplitCall(std::string_view text) {
        // The last dot and the last slash before it cut the text:
        // "Glow/CarLights.EnableHeadlights" has them at 14 and 4. Without a slash the path is
        // empty; a leading slash stays as "/", so the two can be told apart. Without a dot the
        // whole text is the operation.
        const size_t dot = text.rfind('.');
        const std::string_view target = text.substr(0, dot == text.npos ? 0 : dot);
        const size_t slash = target.rfind('/');
        const size_t from = slash == target.npos ? 0 : slash + 1;
        return {std::string(target.substr(0, slash == target.npos ? 0 : std::max<size_t>(slash, 1))),
                std::string(target.substr(from)), std::string(text.substr(dot == text.npos ? 0 : dot + 1))};
    }

    void ReadAction(const Yaml& from, Action& action,
                    const std::function<void(std::string path, std::string component)>& wire) const {
        const Yaml* call = from.IsText() ? &from : from.Find("call");
        if (!call)
            return Fault(from, "an action is written as Component.Operation, or as {call: …, with: …}");
        const auto [path, component, operation] = SplitCall(call->text);
        const Type* type = FindType(component);
        if (!type) return Fault(*call, "there is no component " + component + MeantType(component));
        const Operation* known = type->FindOperation(operation);
        if (!known) {
            std::vector<std::string> names;
            for (const Type* t = type; t; t = t->base)
                for (const Operation& o : t->operations) names.push_back(o.name);
            const auto nearest = NearestName(operation, names);
            return Fault(
                *call, component + " has no operation " + operation + (nearest ? "; " + *nearest + "?" : ""));
        }
        action.m_operation = operation;
        if (const Yaml* with = from.Find("with")) {
            if (!known->argument) return Fault(*with, component + "." + operation + " takes nothing");
            const std::shared_ptr<void> value = known->argument->make();
            YamlReader reader([&](int line, const std::string& what) { report(file, line, what); });
            if (reader.Read(*with, *known->argument, value.get()))
                action.m_argument = known->argument->box(value.get());
        }
        // The faults that return early come before this call, so such an action gets no target and
        // Invoke passes over it. An argument that can't be read is different: the action is still
        // wired, without it.
        wire(path, component);
    }

    static std::string MeantType(const std::string& wanted) {
        std::vector<std::string> names;
        for (const Type* type : AllTypes())
            if (type->makeObject) names.push_back(type->name);
        const auto nearest = NearestName(wanted, names);
        return nearest ? "; " + *nearest + "?" : "";
    }

    void ReadField(const Yaml& name, const std::string& key, const Yaml& from, ComponentSpec& spec) const {
        if (key == "enabled") {
            spec.isEnabled = ReadAs<bool>(from).value_or(true);
            return;
        }
        const size_t kOrigin = 4096;  // any address: only the distance counts
        void* owner = reinterpret_cast<void*>(kOrigin);
        // No component exists yet, so the offset is measured on a made-up address. FindField moves
        // owner to the part that declares the field: if that part lies 16 bytes in and the field 8
        // bytes further, In gives 4096 + 24 and the offset is 24. Fill adds it to the start of the
        // whole object.
        const Field* field = spec.type->FindField(key, &owner);
        if (!field) {
            std::vector<std::string> names;
            for (const Type* t = spec.type; t; t = t->base)
                for (const Field& known : t->fields) names.push_back(known.name);
            const auto nearest = NearestName(key, names);
            return Fault(name,
                         spec.type->name + " has no field " + key + (nearest ? "; " + *nearest + "?" : ""));
        }
        FieldValue value{reinterpret_cast<size_t>(field->In(owner)) - kOrigin, field->shape,
                         field->shape->make()};
        // A later value simply overwrites an earlier one in Fill, but wires are connected after
        // that, so one left from an earlier value of this field would replace the new value.
        std::erase_if(spec.wires,
                      [&](const Wire& wire) { return wire.offset == value.offset; });  // a default's
        if (IsActions(*field->shape)) {
            ReadActions(from, value, spec);
        } else {
            YamlReader reader([&](int line, const std::string& what) { report(file, line, what); });
            reader.onReference = [&](const Yaml& at, const Shape& shape, const Trail& trail) {
                if (!at.text.empty())
                    spec.wires.push_back({value.offset, trail, &shape, at.text, "", at.line});
            };
            if (!reader.Read(from, *field->shape, value.value.get())) return;
        }
        spec.fields.push_back(std::move(value));
    }

    static bool IsActions(const Shape& shape) {
        return &shape == &ShapeOf<Action>() || &shape == &ShapeOf<std::vector<Action>>();
    }
    void ReadActions(const Yaml& from, FieldValue& value, ComponentSpec& spec) const {
        const bool isList = &ShapeOf<std::vector<Action>>() == value.shape;
        // A list field also takes a single action written without the list.
        std::vector<Yaml> entries =
            isList && from.kind == Yaml::Kind::Sequence ? from.items : std::vector<Yaml>{from};
        for (size_t i = 0; i < entries.size(); ++i) {
            // An entry is added even if ReadAction then finds a fault, so entry i of the text
            // stays element i of the list, which the wires count on.
            void* place = isList ? value.shape->add(value.value.get(), nullptr) : value.value.get();
            ReadAction(entries[i], *static_cast<Action*>(place),
                       [&](std::string path, std::string component) {
                           // A built component holds its own copy of the list, so the way is kept
                           // as steps, not as an address: for the third action, element 2 of the
                           // list, then the offset of m_target in it.
                           Trail trail;
                           if (isList) trail.steps.push_back({value.shape, i});
                           trail.steps.push_back({nullptr, offsetof(Action, m_target)});
                           spec.wires.push_back({value.offset, trail, &ShapeOf<Ref<Component>>(),
                                                 std::move(path), std::move(component), entries[i].line});
                       });
        }
    }

    void ReadFields(const Yaml& written, ComponentSpec& spec) const {
        const Yaml fields = Styles::Expand(
            *spec.type, written, [&](int line, const std::string& what) { report(file, line, what); });
        for (const auto& [key, value] : fields.entries) ReadField(value, key, value, spec);
    }

    // "BoostButton", "BoostButton: {…}"
    void ReadComponent(const Yaml& from, Item& item) const {
        const std::string& name = from.IsText()          ? from.text
                                  : from.entries.empty() ? from.text
                                                         : from.entries[0].first;
        if (from.entries.size() > 1) return Fault(from, "each component stands on a line of its own");
        const Type* type = FindType(name);
        if (!type || !type->makeObject) return Fault(from, "there is no component " + name + MeantType(name));
        ComponentSpec spec;
        spec.type = type;
        // Defaults of the extended template are read first, so fields written here overwrite them.
        // They reach components that are added on top of the template, not those it brings along.
        if (item.nested)
            for (const auto& [base, fields] : topOf(*item.nested).defaults)
                if (type->Is(*base)) ReadFields(fields, spec);
        if (!from.IsText()) ReadFields(from.entries[0].second, spec);
        item.components.push_back(std::move(spec));
    }

    // True when the key says where a node is, or whether it is active.
    bool ReadPlace(const std::string& key, const Yaml& from, Item& item) const {
        if (key == "position")
            item.position = ReadAs<Vector3>(from);
        else if (key == "scale")
            item.scale = ReadAs<Vector3>(from);
        else if (key == "rotation")
            item.rotation = ReadAs<Quaternion>(from);
        else if (key == "active")
            item.isActive = ReadAs<bool>(from);
        else
            return false;
        return true;
    }

    // "Image.colour", "Fill/Image.colour", "Fill/Image: {colour: …, …}", "Fill.position", "Fill.active"
    void ReadChange(const std::string& key, const Yaml& from, Item& item) const {
        // A map under a key without a dot sets several fields. The added dot lets SplitCall see
        // the key as a target: "Fill/Image." gives Fill, Image and an empty field.
        // "Fill/Image.colour" gives colour, which is wrapped as a map of one entry, so both forms
        // go on alike.
        const bool isSeveral = from.kind == Yaml::Kind::Map && key.find('.') == key.npos;
        const auto [path, component, field] = SplitCall(isSeveral ? key + "." : key);
        const Yaml fields =
            isSeveral ? from : Yaml{.kind = Yaml::Kind::Map, .entries = {{field, from}}, .line = from.line};

        // A node may be named like a component; only a node has these keys, except for a rectangle's position.
        const Type* type = FindType(component);
        Item changed;
        // Reads while it tests: when the keys turn out to be a node's, changed is already filled;
        // otherwise it is dropped and the fields are read as a component's.
        const auto isOfNode = [&](const auto& entry) {
            return ReadPlace(entry.first, entry.second, changed);
        };
        if ((!type || field == "active") && std::ranges::all_of(fields.entries, isOfNode)) {
            // For a node, SplitCall's component is the last part of its path:
            // "Panel/Fill.position" gives Panel and Fill, joined again to Panel/Fill.
            item.nodeChanges.push_back(
                {path.empty() ? component : path + "/" + component, from.line, std::move(changed)});
            return;
        }
        if (!type) return Fault(from, "there is no component " + component + MeantType(component));
        ComponentSpec spec;
        spec.type = type;
        ReadFields(fields, spec);
        item.changes.push_back({path, from.line, std::move(spec)});
    }

    void ReadSlot(const std::string& name, const Yaml& children, Item& item) const {
        if (!item.nested) return Fault(children, "only a node with a template has slots to fill");
        const auto& known = topOf(*item.nested).slotPaths;
        if (!known.contains(name)) {
            std::vector<std::string> names;
            for (const auto& [slot, path] : known) names.push_back(slot);
            const auto nearest = NearestName(name, names);
            return Fault(children, item.nested->TopName() + " has no slot " + name +
                                       (nearest ? "; " + *nearest + "?" : ""));
        }
        if (children.kind != Yaml::Kind::Sequence) return Fault(children, "a slot takes a list of nodes");
        std::vector<Item> items;
        for (const Yaml& child : children.items) items.push_back(Read(child));
        // The slot's name is replaced by its path in the nested template, so BuildItem can go
        // straight to it.
        item.slots.push_back({known.at(name), children.line, std::move(items)});
    }

    // A template offers its own slots and defaults, and those of the template that its top node extends.
    Item ReadTop(const Yaml& from) const {
        Item top = Read(from, true);
        if (top.nested) top.slotPaths = topOf(*top.nested).slotPaths;
        CollectSlots(top, "", top.slotPaths);
        // The order counts: ReadComponent applies defaults from first to last, so this template's
        // own win over the inherited ones. Its own components, read above, got the inherited ones
        // alone.
        if (top.nested) top.defaults = topOf(*top.nested).defaults;
        if (const Yaml* defaults = from.Find("defaults")) ReadDefaults(*defaults, top);
        return top;
    }

    // "defaults: {LiveEventRacePopup: {…}}" holds for each component of that type, or of one that derives from it.
    void ReadDefaults(const Yaml& from, Item& top) const {
        for (const auto& [name, fields] : from.entries) {
            const Type* type = FindType(name);
            if (!type) {
                Fault(fields, "there is no component " + name + MeantType(name));
                continue;
            }
            // This spec is thrown away; reading into it reports faults at the template that wrote
            // them. The text is kept instead of the values, since a derived type may hold the same
            // field at another offset.
            ComponentSpec checked;
            checked.type = type;
            ReadFields(fields, checked);
            top.defaults.emplace_back(type, fields);
        }
    }

    // Paths run from the top node. With a slot at Panel/Content, a child List that is put into it
    // and is itself a slot is found as Panel/Content/List. Slots inside the template of a child
    // aren't offered; ReadTop adds those of the template that the top node extends.
    static void CollectSlots(const Item& item, const std::string& path,
                             std::map<std::string, std::string>& found) {
        const auto collect = [&](const Item& child, const std::string& parent) {
            if (child.isSlot) found[child.name] = parent + child.name;
            CollectSlots(child, parent + child.name + "/", found);
        };
        for (const Item& child : item.children) collect(child, path);
        for (const auto& slot : item.slots)
            for (const Item& child : slot.what) collect(child, path + slot.path + "/");
    }

    Item Read(const Yaml& from, bool isTop = false) const {
        Item item;
        item.file = file;
        // Read before the other keys, wherever it stands: the default name, the defaults for
        // components and the known slots depend on it. If it can't be loaded, the item goes on as
        // a plain node.
        if (const Yaml* nested = from.Find("template")) {
            item.nested = Resources::Load<Template>(nested->text);
            if (!item.nested)
                Fault(*nested, (Resources::PathOf(Template::kFolder, nested->text).empty()
                                    ? "there is no template "
                                    : "this can't be made of the template ") +
                                   nested->text);
            else
                item.name = item.nested->TopName();
        }
        for (const auto& [key, value] : from.entries) {
            if (key == "node")
                item.name = value.text;
            else if (key == "template" || (isTop && key == "defaults"))
                continue;
            else if (key == "tag")
                item.tag = value.text;
            else if (key == "slot")
                item.isSlot = ReadAs<bool>(value).value_or(false);
            else if (ReadPlace(key, value, item))
                continue;
            else if (key == "layer") {
                const auto layer = Layers::Find(value.text);
                if (!layer) Fault(value, "there is no layer " + value.text);
                // An unknown layer counts as none written, so the inherited one is used.
                item.layer = layer.value_or(0);
                item.hasLayer = layer.has_value();
            } else if (key == "components") {
                for (const Yaml& spec : value.items) ReadComponent(spec, item);
            } else if (key == "children") {
                for (const Yaml& child : value.items) item.children.push_back(Read(child));
            } else if (key == "slots") {
                for (const auto& [name, children] : value.entries) ReadSlot(name, children, item);
            } else if (key == "set") {
                for (const auto& [name, change] : value.entries) ReadChange(name, change, item);
            } else {
                const auto nearest =
                    NearestName(key, {"node", "template", "tag", "active", "position", "scale", "rotation",
                                      "layer", "components", "children", "set", "slot", "slots"});
                Fault(value, "a node has no " + key + (nearest ? "; " + *nearest + "?" : ""));
            }
        }
        return item;
    }
};

// ---------------------------------------------------------------- building

struct Wiring {
    Component* component;
    // Points into the template that is being built, as file does, so a Wiring isn't kept beyond
    // Build.
    const Wire* wire;
    Node* from;  // where the path begins
    const std::string* file;
};

void Fill(Component& component, const ComponentSpec& spec, Node& from, const std::string& file,
          std::vector<Wiring>& wiring) {
    // The cast gives the start of the whole object, from which ReadField measured the offsets; a
    // Component pointer may point elsewhere in it.
    char* owner = static_cast<char*>(dynamic_cast<void*>(&component));
    for (const FieldValue& field : spec.fields) field.shape->assign(owner + field.offset, field.value.get());
    for (const Wire& wire : spec.wires) wiring.push_back({&component, &wire, &from, &file});
    if (!spec.isEnabled) component.SetEnabled(false);
}

Ref<Node> FindChanged(Node& top, const Item& item, const std::string& path, int line) {
    std::string problem;
    const Ref<Node> node = ResolvePath(top, path, nullptr, &problem);
    if (!node) LogContentError(item.file, line, problem);
    return node;
}

void Change(Node& top, const Item& item, const Item::Change<ComponentSpec>& change,
            std::vector<Wiring>& wiring) {
    const Ref<Node> node = FindChanged(top, item, change.path, change.line);
    if (!node) return;
    const ComponentSpec& spec = change.what;
    // The first component of the type, or of one derived from it, takes the change; a second one
    // on the node stays as it is.
    for (Component* component : node->Components())
        if (component->GetType().Is(*spec.type)) return Fill(*component, spec, *node, item.file, wiring);
    LogContentError(item.file, change.line, node->Path() + " has no " + spec.type->name);
}

void Place(Node& node, const Item& item) {
    if (item.position) node.SetLocalPosition(*item.position);
    if (item.rotation) node.SetLocalRotation(*item.rotation);
    if (item.scale) node.SetLocalScale(*item.scale);
    if (item.isActive) Lifecycle::SetActiveSelf(node, *item.isActive);
}

Node* BuildItem(const Item& item, int layer, std::vector<Wiring>& wiring) {
    if (item.hasLayer) layer = item.layer;
    // Build connects a nested template's references before it returns, so they are looked up
    // before its top is renamed here, and a change to the same field, connected later, wins.
    Node* node = item.nested ? item.nested->Build(layer) : Lifecycle::MakeDetached(item.name);
    if (item.nested) node->SetName(item.name);
    if (!item.tag.empty()) node->SetTag(item.tag);
    // A nested template has already settled its layer in Build, from its own text or from the one
    // passed in, so only a layer written here overrides it. The result is then read back for the
    // children: inherited 5, but 8 set by the nested template, gives them 8.
    if (item.hasLayer || !item.nested) node->SetLayer(layer);
    layer = node->Layer();
    Place(*node, item);

    for (const ComponentSpec& spec : item.components)
        Fill(*Lifecycle::AddDetached(*node, *spec.type), spec, *node, item.file, wiring);
    for (const Item& child : item.children) Lifecycle::AddChild(*node, *BuildItem(child, layer, wiring));
    // Changes follow components and children, so their paths can reach those too, besides the
    // nested template's nodes. Slots are filled afterwards, so what goes into them is out of
    // reach.
    for (const auto& change : item.changes) Change(*node, item, change, wiring);
    for (const auto& change : item.nodeChanges)
        if (const Ref<Node> changed = FindChanged(*node, item, change.path, change.line))
            Place(*changed, change.what);
    for (const auto& slot : item.slots) {
        Node& parent = *node->FindNode(slot.path);
        for (const Item& child : slot.what)
            Lifecycle::AddChild(parent, *BuildItem(child, parent.Layer(), wiring));
    }
    return node;
}

// An action without a path calls the nearest such component, from its own node up.
Ref<Node> NearestWith(const Type& type, Node& from) {
    // If no node up to the top has one, from comes back, and Connect reports that it holds none.
    for (Ref<Node> node = &from; node; node = node->FindNode(".."))
        for (const Component* component : node->Components())
            if (component->GetType().Is(type)) return node;
    return &from;
}

void Connect(const Wiring& wiring, const Node& top) {
    const Wire& wire = *wiring.wire;
    const auto fault = [&](const std::string& what) { LogContentError(*wiring.file, wire.line, what); };
    // Wires of actions name a component type; those of plain references leave it to the field's
    // shape to say what fits.
    const Type* wanted = wire.component.empty() ? nullptr : FindType(wire.component);
    std::string problem;
    const Ref<Node> node = wanted && wire.path.empty() ? NearestWith(*wanted, *wiring.from)
                                                       : ResolvePath(*wiring.from, wire.path, &top, &problem);
    if (!node)
        return fault(wiring.component->GetType().name + " looks for " + wire.path + ", but " + problem);

    void* value = wire.trail.From(static_cast<char*>(dynamic_cast<void*>(wiring.component)) + wire.offset);
    // setObject says whether the object fits the field. A reference to a node takes the node
    // itself; otherwise the components are tried in order and the first that fits is taken. An
    // action skips the node, since its target is a component.
    if (!wanted && wire.shape->setObject(value, node.Get())) return;
    for (Component* component : node->Components())
        if ((!wanted || component->GetType().Is(*wanted)) && wire.shape->setObject(value, component)) return;
    fault(node->Name() + " holds no " +
          (wanted             ? wanted->name
           : wire.shape->type ? wire.shape->type().name
                              : std::string(wire.shape->name)));
}

}  // namespace

DESCRIBE_VALUE(Action) {}

void Action::Invoke(const Value& argument) const {
    if (!m_target) return;
    void* owner = dynamic_cast<void*>(m_target.Get());
    // The operation is looked up by name on the target's actual type, which also moves owner to
    // the part that declares it. One that takes nothing is handed an empty Value, whatever the
    // caller passed.
    if (const Operation* operation = m_target->GetType().FindOperation(m_operation, &owner))
        Guard(m_target.Get(), m_operation.c_str(),
              [&] { operation->call(owner, operation->argument ? argument : Value()); });
}

void InvokeAll(const std::vector<Action>& actions) {
    for (const Action& action : std::vector(actions))
        action.Invoke();  // an action may destroy the list's owner
}
// What was written under "with" goes first; the caller's argument fills in where nothing was
// written.
void InvokeAll(const std::vector<Action>& actions, const Value& argument) {
    for (const Action& action : std::vector(actions))
        action.Invoke(action.m_argument.IsNothing() ? argument : action.m_argument);
}

void SetContentReport(Template::Report report) { g_report = std::move(report); }

void LogContentError(const std::string& file, int line, const std::string& what) {
    if (g_report) return g_report(file, line, what);
    const std::string name = file.substr(file.rfind('/') + 1);
    LogError(name + (line > 0 ? ":" + std::to_string(line) : "") + ": " + what);
}

Template::Template() = default;
Template::~Template() = default;

// Faults end in the report, not in a null result, so a template with faults can still be built
// from what was readable.
Shared<Template> Template::FromYaml(const Yaml& root, const std::string& file, const Report& report) {
    const auto made = Make<Template>();
    const auto topOf = [](const Template& source) -> const Item& { return *source.m_top; };
    made->m_top = std::make_unique<Item>(Parser{file, report, topOf}.ReadTop(root));
    return made;
}

namespace {

// Files that were parsed off the main thread, until it makes their templates.
std::mutex g_parsedMutex;
std::map<std::string, Yaml> g_parsed;

void ParseAhead(const std::string& name, std::set<std::string>& known);

// Walks the text without knowing its meaning, so a template key in some other place is tried as
// well; ParseAhead ignores a name without a file.
void ParseNested(const Yaml& yaml, std::set<std::string>& known) {
    if (const Yaml* nested = yaml.Find("template")) ParseAhead(nested->text, known);
    for (const Yaml& item : yaml.items) ParseNested(item, known);
    for (const auto& [key, value] : yaml.entries) ParseNested(value, known);
}

// With the templates that it is made of.
void ParseAhead(const std::string& name, std::set<std::string>& known) {
    const std::string path = Resources::PathOf(Template::kFolder, name);
    // The set holds what is loaded and what this walk has met. It saves double work and stops a
    // template that names itself, directly or through others, from recursing for ever.
    if (path.empty() || !known.insert(name).second) return;
    try {
        Yaml yaml = ParseYaml(ReadFile(path).value_or(""), path);
        ParseNested(yaml, known);
        // Locked after the nested templates are done: they store through this mutex themselves,
        // and locking a std::mutex twice on one thread is undefined.
        const std::lock_guard lock(g_parsedMutex);
        g_parsed[path] = std::move(yaml);
    } catch (const ContentError&) {
        // The main thread will meet the fault again, and report it.
    }
}

Yaml TakeParsed(const std::string& path) {
    {
        const std::lock_guard lock(g_parsedMutex);
        // Taken out, so parsed text serves one load and a later one reads the file afresh. The
        // parsing below happens outside the lock, so workers aren't held up by it.
        if (auto known = g_parsed.extract(path)) return std::move(known.mapped());
    }
    return ParseYaml(ReadFile(path).value_or(""), path);
}

}  // namespace

Shared<Template> Template::FromFile(const std::string& path) {
    return FromYaml(TakeParsed(path), path, &LogContentError);
}

const std::string& Template::TopName() const { return m_top->name; }

Node* Template::Build(int layer) const {
    // References are connected after the whole tree stands, since one may point to a node that is
    // made later. The tree comes back detached: Instantiate settles it under a parent, a scene
    // change activates its children.
    std::vector<Wiring> wiring;
    Node* top = BuildItem(*m_top, layer, wiring);
    for (const Wiring& one : wiring) Connect(one, *top);
    return top;
}

Ref<Node> Instantiate(const Template& source, Ref<Node> parent) {
    Node* node = source.Build();
    Lifecycle::Settle(*node, parent ? *parent : Lifecycle::SceneRoot());
    // The node may be destroyed by the time it has settled; the caller then gets none.
    return node->IsAlive() ? node : nullptr;
}

Ref<Node> Instantiate(const std::string& name, Ref<Node> parent) {
    const Shared<Template> source = Resources::Load<Template>(name);
    return source ? Instantiate(*source, parent) : nullptr;
}

Answer<Shared<Template>> LoadTemplate(const std::string& name) {
    const Answer<Shared<Template>> answer;
    if (IsLoaded(Template::kFolder, name)) {  // the workers may have much else to do
        MainThread::Post([=] { answer.Give(Resources::Load<Template>(name)); });
        return answer;
    }
    // The set of loaded names is taken here, before the worker starts, and grows there as
    // ParseAhead meets templates. A file that is missing or broken stores nothing, and the answer
    // still comes, from what Load makes of it.
    Workers::Run([=, known = LoadedNames(Template::kFolder), hold = Clock::Hold()]() mutable {
        ParseAhead(name, known);
        // It names other resources, which only the main thread may look up.
        MainThread::Post([=] { answer.Give(Resources::Load<Template>(name)); });
    });
    return answer;
}

}  // namespace torvex
