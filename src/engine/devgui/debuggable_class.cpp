/*
 * Builds a debug page for each class marked as debuggable and draws its members, buttons and
 * hand-written GUI methods. RegisterClass probes a class once into a ClassInfo, whose rows point
 * at the member descriptions, and gives the panel a section whose callbacks share that record.
 * Drawing starts at RenderClassInfo, with the statics first and then the instances that
 * FindInstances last stored; a member of another registered class unfolds through DrawSubclass and
 * comes back to the same row code. Which objects and foldouts are open, and the one delayed edit,
 * are kept for the whole file and matched by id.
 */
#include "engine/devgui/debuggable_class.h"

#include <set>

#include "core/list.h"
#include "core/type_names.h"
#include "engine/devgui/debug_panel.h"
#include "engine/devgui/gui_pass.h"

namespace torvex {
namespace {

using Renderer = DebuggableClassRenderer;
using Kind = DebugMemberInfo::Kind;
constexpr Topic LogTopic = Topic::DebugPanel;

// True when every bit of the second argument is set, so a combination such as ShowAllPublicFields
// | EditAllPublicFields asks for both.
bool Has(DebugPanelFlags flags, DebugPanelFlags flag) { return (flags | flag) == flags; }
template <class Annotation>
bool Has(const DebugMemberInfo& member) {
    return GetAttr<Annotation>(member.annotations) != nullptr;
}

// The id of something that belongs to an object.
uint64_t IdWithin(const DebugObject& owner, const std::string& name) {
    // Mixes the owner's id and type with the name, so that the same member of two objects folds
    // separately. The type tells apart owners of different classes that share an id. Overflow just
    // wraps, as the numbers are unsigned.
    return (owner.id * 0x9e3779b97f4a7c15 + owner.type.hash_code()) ^ std::hash<std::string>()(name);
}

// A row of a page: a member's value, or a button.
struct Entry {
    // Points into ClassInfo::members and must not be null: AddEntry and drawing follow it
    // unchecked.
    const DebugMemberInfo* MemberInfo;
    // Null for a row that shows a value.
    const DebugButton* Button = nullptr;
    // Needs both permission to edit and a setter.
    bool Writeable = false;
    CallRenderer CustomRenderer;
    Value Settings;  // of its editor
};

struct Rows {
    std::vector<Entry> Entries;
    std::vector<const DebugMemberInfo*> ManualGuiMethods;

    bool HasInfo() const { return !Entries.empty() || !ManualGuiMethods.empty(); }
};

// Entries and hooks hold raw pointers into members, so that vector must not grow or be replaced
// after probing. The record lives behind a shared_ptr and keeps its address while sections use it.
struct ClassInfo {
    std::type_index TargetType;
    std::string name;
    bool StaticOnly;
    std::vector<DebugMemberInfo> members;  // everything below points into it

    Rows staticRows, instanceRows;
    // A static method marked for opening or closing serves the section; an instance method serves
    // the titled foldouts of the object it is called on.
    const DebugMemberInfo *OnSectionOpen = nullptr, *OnSectionClose = nullptr;
    const DebugMemberInfo *OnFoldoutOpen = nullptr, *OnFoldoutClose = nullptr;
    // The static member that yields the objects; null when there is none or when instances have
    // nothing to show.
    const DebugMemberInfo* InstanceMember = nullptr;
    std::vector<DebugObject> Instances;

    std::string Signature(const DebugMemberInfo& member) const {
        return name + "." + member.name + (member.kind == Kind::Method ? "()" : "");
    }
    void AddEntry(Entry entry);
    void AddManualGuiMethod(const DebugMemberInfo& method);
    void FindInstances();
    DebugSection::Info GetInfo() const;
};

// Also decides which members can unfold: IsSubObject looks their type up here at each drawing, so
// a class registered later counts from then on.
std::unordered_map<std::type_index, std::shared_ptr<ClassInfo>> ClassInfos;
std::set<uint64_t> OpenedSubclasses, OpenedFoldouts;

// The one edit that waits for the finger to lift.
struct {
    // One entry serves every instance of its class, so the instance's id is needed as well to name
    // the row.
    const Entry* entry = nullptr;
    uint64_t instance = 0;
    Value value;
} g_delayed;

// ---------------------------------------------------------------- probing a class

void ClassInfo::AddEntry(Entry entry) {
    // Instance members of a static-only class are dropped without a message, unlike the GUI
    // methods below.
    if (entry.MemberInfo->isStatic)
        staticRows.Entries.push_back(std::move(entry));
    else if (!StaticOnly)
        instanceRows.Entries.push_back(std::move(entry));
}

void ClassInfo::AddManualGuiMethod(const DebugMemberInfo& method) {
    if (!method.isStatic && StaticOnly)
        return Debug::LogWarning(
            LogTopic, "Ignoring instance manual GUI method {0} for static-only debuggable class {1}",
            method.name, name);
    (method.isStatic ? staticRows : instanceRows).ManualGuiMethods.push_back(&method);
}

// Whether a member is editable; none when it isn't shown.
std::optional<bool> IsEditable(const ClassInfo& info, const DebugMemberInfo& member, DebugPanelFlags flags) {
    using enum DebugPanelFlags;
    if (Has<DebugView>(member) && Has<DebugEdit>(member))
        Debug::LogWarning(LogTopic,
                          "Both DebugView and DebugEdit attributes are set on {0}.{1} - ignoring former",
                          info.name, member.name);
    // An annotation on the member outranks the class's flags, and it alone can show a method or a
    // non-public member as a value.
    if (Has<DebugEdit>(member) || Has<DebugView>(member)) return Has<DebugEdit>(member);
    if (Has<NonPublic>(member) || member.kind == Kind::Method) return std::nullopt;

    const bool isField = member.kind == Kind::Field;
    // Under the edit flag a property without a setter is left out, even if the show flag is set
    // too.
    if (Has(flags, isField ? EditAllPublicFields : EditAllPublicProperties))
        return isField || member.set ? std::optional(true) : std::nullopt;
    return Has(flags, isField ? ShowAllPublicFields : ShowAllPublicProperties) ? std::optional(false)
                                                                               : std::nullopt;
}

std::vector<Entry> GetDebuggableMembers(const ClassInfo& info, DebugPanelFlags flags) {
    using enum DebugPanelFlags;
    if (Has(flags, ShowAllPublicFields | EditAllPublicFields))
        Debug::LogWarning(LogTopic,
                          "Both ShowAllPublicFields and EditAllPublicFields are set on {0} - ignoring former",
                          info.name);
    if (Has(flags, ShowAllPublicProperties | EditAllPublicProperties))
        Debug::LogWarning(
            LogTopic,
            "Both ShowAllPublicProperties and EditAllPublicProperties are set on {0} - ignoring former",
            info.name);

    std::vector<Entry> entries;
    std::vector<std::string> lines;
    for (const DebugMemberInfo& member : info.members) {
        const std::optional<bool> isEditable = IsEditable(info, member, flags);
        if (!isEditable) continue;
        const DebugEdit* edit = GetAttr<DebugEdit>(member.annotations);
        // The setter is tested here as well, so an annotated member without one becomes a
        // read-only row.
        entries.push_back(
            {&member, nullptr, *isEditable && member.set, edit ? edit->Renderer : CallRenderer()});
        lines.push_back(Format("  [{0}] {1}", *isEditable ? "edit" : "view", info.Signature(member)));
    }
    if (entries.empty())
        Debug::Log(LogTopic, "Found no debuggable members in {0}!", info.name);
    else
        Debug::Log(LogTopic, "Found {0} in {1}:\n{2}", Item(std::ssize(entries), "debuggable member"),
                   info.name, Join(lines, "\n"));
    return entries;
}

void ProbeMethod(ClassInfo& info, const DebugMemberInfo& method) {
    const std::string signature = info.Signature(method);
    if (Has<DebugPanelRender>(method)) info.AddManualGuiMethod(method);
    // Init methods run during probing, before RegisterClass stores the record or adds the section,
    // so they can't count on either.
    if (Has<DebugPanelInit>(method) && method.isStatic) {
        Debug::Log(LogTopic, "Calling init method: {0}", signature);
        method.get(nullptr, {});
    } else if (Has<DebugPanelInit>(method)) {
        Debug::LogError(LogTopic, "Invalid use of DebugPanelInit attribute on an instance method:\n  {0}",
                        signature);
    }
    // If several methods of the same sort carry this attribute, the last one listed is used.
    if (Has<DebugPanelOpen>(method)) {
        (method.isStatic ? info.OnSectionOpen : info.OnFoldoutOpen) = &method;
        Debug::Log(LogTopic, method.isStatic ? "OnSectionOpen => {0}" : "OnFoldoutOpen => {0}", signature);
    }
    if (Has<DebugPanelClose>(method)) {
        (method.isStatic ? info.OnSectionClose : info.OnFoldoutClose) = &method;
        Debug::Log(LogTopic, method.isStatic ? "OnSectionClose => {0}" : "OnFoldoutClose => {0}", signature);
    }
}

const DebugMemberInfo* GetInstanceMember(const ClassInfo& info) {
    // The first match in listing order is used; an instance member can't serve, since there is no
    // object to read it from yet.
    for (const DebugMemberInfo& member : info.members)
        if (member.isStatic && Has<DebugPanelClassInstance>(member)) return &member;
    return nullptr;
}

void WarnAboutEmptyPage(const ClassInfo& info) {
    const bool hasStatics = info.staticRows.HasInfo();
    const char* warning = nullptr;
    if (info.StaticOnly) {
        if (!hasStatics) warning = "No static information to display for static-only debuggable class {0}";
    } else if (info.instanceRows.HasInfo()) {
        if (!info.InstanceMember && hasStatics) warning = "Don't know how to find instances of {0}";
    } else {
        warning =
            hasStatics
                ? "Nothing to display for instances of debuggable class {0} - should be marked static-only"
                : "Nothing to display at all for debuggable class {0} - shouldn't be marked as debuggable";
    }
    if (warning) Debug::LogWarning(LogTopic, warning, info.name);
}

std::shared_ptr<ClassInfo> ProbeType(const DebuggableClass& marked) {
    // Pointers into members are taken only after the record has reached its final place on the
    // heap.
    const auto info = std::make_shared<ClassInfo>(ClassInfo{marked.type, TypeUtils::Name(marked.typeName),
                                                            Has(marked.Flags, DebugPanelFlags::StaticOnly),
                                                            marked.listMembers()});
    // Values are added before buttons, and drawing keeps that order, so a class's buttons stand
    // below its values whatever the order of declaration.
    for (Entry& entry : GetDebuggableMembers(*info, marked.Flags)) info->AddEntry(std::move(entry));
    for (const DebugMemberInfo& member : info->members)
        for (const auto& annotation : member.annotations)
            if (const DebugButton* button = std::get_if<DebugButton>(&annotation))
                info->AddEntry({&member, button});
    for (const DebugMemberInfo& member : info->members)
        if (member.kind == Kind::Method) ProbeMethod(*info, member);

    // Without anything to show for an instance the search is skipped, and FindInstances then
    // returns at once.
    if (info->instanceRows.HasInfo()) info->InstanceMember = GetInstanceMember(*info);
    WarnAboutEmptyPage(*info);
    return info;
}

// ---------------------------------------------------------------- its instances

std::string ValueTextOf(const DebugObject& object) {
    // Shows the low 32 bits of the id, so two objects could read alike; comparisons use the full
    // id.
    return Format("{0} 0x{1:X8}", TypeUtils::Name(object.typeName, true), static_cast<uint32_t>(object.id));
}

// Lists the objects whose id is absent from the other list. Called once each way: with old ids 1,
// 2 and new ids 2, 3, it reports 3 as found and 1 as gone.
void LogMissing(const char* text, const std::vector<DebugObject>& objects,
                const std::vector<DebugObject>& among) {
    for (const DebugObject& object : objects)
        if (std::ranges::find(among, object.id, &DebugObject::id) == among.end())
            Debug::Log(LogTopic, text, ValueTextOf(object));
}

void ClassInfo::FindInstances() {
    if (!InstanceMember) return;
    // Rows read an instance's address as TargetType, so objects of another declared type must not
    // get into the list.
    if (InstanceMember->objectType != TargetType)
        return Debug::LogWarning(LogTopic, "Got bad type {0} when trying to find {1} instance(s)",
                                 TypeUtils::Name(InstanceMember->typeName), name);

    const std::vector<DebugObject> old = std::exchange(Instances, InstanceMember->objects(nullptr, 1));
    // A single reference that has become empty gets one message. A list that empties goes on to
    // report its objects one by one.
    if (Instances.empty() && !old.empty() && !InstanceMember->isList)
        return Debug::Log(LogTopic, "{0} of {1} got destroyed", Item(std::ssize(old), "instance"), name);
    LogMissing("Found new instance: {0}", Instances, old);
    LogMissing("Old instance went away: {0}", old, Instances);
}

DebugSection::Info ClassInfo::GetInfo() const {
    if (StaticOnly) return {"static"};
    const std::string count = InstanceMember ? Item(std::ssize(Instances), "instance") : "??? instances";
    // Statics can be shown without any object, so such a section can be opened even with no
    // instances.
    if (staticRows.HasInfo()) return {Format("static & {0}", count)};
    // With neither statics nor instances the page would be empty, so the closed section can't be
    // opened.
    return {count, !Instances.empty()};
}

// ---------------------------------------------------------------- drawing

void DrawValueText(const Value& value) {
    // An empty value is handled first, because printing needs its shape.
    Gui::Label(value.IsNothing() ? "none" : ValueUtils::ToString({*value.GetShape(), value.Data()}));
}

bool MemberControls(const DebugObject& instance, Entry& entry, Value& value) {
    // A custom editor comes before the test for an empty value, so it must cope with one.
    if (entry.CustomRenderer.Edit) return entry.CustomRenderer.Edit(instance, value);
    if (value.IsNothing()) return DrawValueText(value), false;
    return Renderer::EditValue(value, entry.Settings, entry.MemberInfo->annotations);
}

// A delayed member edits a pending copy from the press to the release, and is written once.
bool DrawEditableRow(Entry& entry, const DebugObject& instance) {
    const DebugMemberInfo& member = *entry.MemberInfo;
    // Kept from before the controls run. A control that uses the event changes the current type,
    // and the comparison further down then shows that this row took it.
    const GuiEventType event = Gui::EventType();
    // A release is handled before this can clear the edit, provided that the row used it; an edit
    // still pending at a repaint with no pointer down is dropped unwritten.
    if (!GuiPass::IsPointerDown() && event == GuiEventType::Repaint)
        g_delayed = {};  // a scroll took the press
    const bool isPending = g_delayed.entry == &entry && g_delayed.instance == instance.id;
    // The row shows the pending copy while the finger is down, so the game's own changes to the
    // member don't disturb the edit.
    Value value = isPending ? g_delayed.value : member.get(instance.address, {});

    bool isChanged = false;
    {
        const Renderer::Item row(member.name);
        isChanged = MemberControls(instance, entry, value);
    }
    // A press that the row uses stores a copy. Passes during the drag store the copy as edited,
    // and return false since the object hasn't changed. The release clears the copy and goes on to
    // the one write: dragging from 1 through 5 to 8 sets 8 alone.
    if (Has<DelayedEdit>(member)) {
        const bool isUsed = Gui::EventType() != event;
        if (isPending && isUsed && event == GuiEventType::PointerUp) {
            g_delayed = {};
            isChanged = true;
        } else if (isPending || (isUsed && event == GuiEventType::PointerDown)) {
            g_delayed = {&entry, instance.id, value};
            return false;
        }
    }
    if (isChanged) member.set(instance.address, value);
    return isChanged;
}

// A read-only single reference to a registered class can unfold. Editable members and lists are
// drawn as plain rows.
bool IsSubObject(const Entry& entry) {
    return !entry.Writeable && !entry.MemberInfo->isList && ClassInfos.contains(entry.MemberInfo->objectType);
}

bool DrawMemberEntry(Entry& entry, const DebugObject& instance) {
    const DebugMemberInfo& member = *entry.MemberInfo;
    for (const auto& annotation : member.annotations) {
        if (const DebugSpace* space = std::get_if<DebugSpace>(&annotation)) Gui::Space(space->Height);
        if (const DebugHeader* header = std::get_if<DebugHeader>(&annotation)) {
            Gui::Space(10);
            Renderer::DrawHeader(header->Text);
        }
    }
    if (entry.Writeable) return DrawEditableRow(entry, instance);

    // The loop returns on its first object. When the member refers to nothing it doesn't run, and
    // the plain row below shows the empty value.
    if (IsSubObject(entry))
        for (const DebugObject& value : member.objects(instance.address, IdWithin(instance, member.name)))
            return Renderer::DrawSubclass(member.name, ValueTextOf(value), value, true);
    const Renderer::Item row(member.name);
    const Value value = member.get(instance.address, {});
    entry.CustomRenderer.Show ? entry.CustomRenderer.Show(instance, value) : DrawValueText(value);
    return false;
}

bool DrawButtonEntry(const Entry& entry, const DebugObject& instance) {
    // A button on something other than a method is drawn but can't be pressed.
    const GuiEnable enable(entry.MemberInfo->kind == Kind::Method);
    if (!Gui::Button(entry.Button->Name)) return false;
    entry.MemberInfo->get(instance.address, entry.Button->Parameters);
    // A press counts as a change, since the method may have altered the object.
    return true;
}

void DrawManualGuiMethod(const ClassInfo& info, const DebugMemberInfo& method, const DebugObject& instance) {
    const std::string& title = GetAttr<DebugPanelRender>(method.annotations)->Title;
    // A method without a title has no foldout and draws its content directly.
    if (!title.empty()) {
        const uint64_t foldout = IdWithin(instance, method.name);
        const bool wasOpen = OpenedFoldouts.contains(foldout);
        if (Gui::Button(title, wasOpen ? DebugPanel::CloseButtonStyle : DebugPanel::OpenButtonStyle)) {
            wasOpen ? void(OpenedFoldouts.erase(foldout)) : void(OpenedFoldouts.insert(foldout));
            const DebugMemberInfo* callback = wasOpen ? info.OnFoldoutClose : info.OnFoldoutOpen;
            // Foldout hooks are instance methods, so the static part of a page, which has no
            // address, doesn't call them.
            if (callback && instance.address) callback->get(instance.address, {});
        }
        // Looked up again after the button, so a press takes effect in this same pass.
        if (!OpenedFoldouts.contains(foldout)) return;
    }
    method.get(instance.address, {});
}

bool RenderDebuggableClassInfo(const DebugObject& instance, ClassInfo& info, bool recursive) {
    // A null address stands for the class itself and selects the static rows.
    Rows& rows = instance.address ? info.instanceRows : info.staticRows;
    bool isChanged = false;
    for (Entry& entry : rows.Entries) {
        if (instance.sceneObject.HasDied()) return isChanged;  // before this frame, or by a button above
        if (entry.Button)
            isChanged |= DrawButtonEntry(entry, instance);
        else if (recursive || !IsSubObject(entry))
            isChanged |= DrawMemberEntry(entry, instance);
    }
    // Life is checked before each method too, because the one before may have destroyed the object
    // and left its address dangling.
    for (const DebugMemberInfo* method : rows.ManualGuiMethods) {
        if (instance.sceneObject.HasDied()) break;
        // The line separates methods from the values above and from one another; a first method
        // with nothing above it gets none.
        if (!rows.Entries.empty() || method != rows.ManualGuiMethods.front()) Renderer::DrawDivider();
        DrawManualGuiMethod(info, *method, instance);
    }
    return isChanged;
}

void RenderClassInfo(ClassInfo& info) {
    // An object with a type and no address draws the statics.
    RenderDebuggableClassInfo({.type = info.TargetType}, info, true);
    if (info.StaticOnly) return;

    bool needsDivider = info.staticRows.HasInfo();
    if (!info.InstanceMember) {
        if (needsDivider) Renderer::DrawDivider();
        return Renderer::DrawError(Format("ERROR: Don't know how to find {0} instances", info.name));
    }
    // Iterates over a copy, since FindInstances replaces the list and game code run from a row
    // could lead there.
    for (const DebugObject& instance : std::vector(info.Instances)) {
        // Yields whether something is already above and then notes that something is, so a line
        // falls between blocks but not before the first.
        if (std::exchange(needsDivider, true)) Renderer::DrawDivider();
        RenderDebuggableClassInfo(instance, info, true);
    }
}

}  // namespace

// A record that has an id is held, so that no other gets its address.
uint64_t DebugObject::IdOf(const Shared<Record>& record) {
    static std::vector<std::pair<Shared<Record>, uint64_t>> known;
    static uint64_t lastId = uint64_t{1} << 62;  // far from the serial numbers of scene objects
    for (const auto& [held, id] : known)
        if (held == record) return id;
    // Runs only when a new record is met. Records that nothing else holds are let go here; their
    // ids don't return, because the counter only rises.
    std::erase_if(known, [](const auto& entry) { return entry.first.IsOnlyOwner(); });
    return known.emplace_back(record, ++lastId).second;
}

std::vector<DebuggableClass>& DebuggableClass::Marked() {
    // Created at the first call, so code that marks classes during static start-up can use it in
    // whatever order that runs.
    static std::vector<DebuggableClass> marked;
    return marked;
}

// The panel has to exist first: RegisterSection does nothing without one. The classes would still
// enter ClassInfos, but without pages of their own.
void DebuggableClassRenderer::InitialiseDebugPanel() {
    for (const DebuggableClass& marked : DebuggableClass::Marked())
        Guard(nullptr, "a debuggable class", [&] { RegisterClass(marked); });
}

void DebuggableClassRenderer::RegisterClass(const DebuggableClass& marked) {
    // Probing finishes before the map is changed. Registering a type again replaces its record
    // here, while callbacks made earlier go on using the one they captured.
    const std::shared_ptr<ClassInfo> info = ClassInfos[marked.type] = ProbeType(marked);
    DebugSection section{.Name = info->name,
                         .Render = [info] { RenderClassInfo(*info); },
                         .GetInfo = [info] { return info->GetInfo(); },
                         .FindInstancesAction = [info] { info->FindInstances(); }};
    // The hook is set just for classes that have one, so the callback can follow the pointer
    // unchecked.
    if (info->OnSectionOpen) {
        section.OnOpenDescription = info->Signature(*info->OnSectionOpen);
        section.OnOpen = [info] { info->OnSectionOpen->get(nullptr, {}); };
    }
    if (info->OnSectionClose) {
        section.OnCloseDescription = info->Signature(*info->OnSectionClose);
        section.OnClose = [info] { info->OnSectionClose->get(nullptr, {}); };
    }
    DebugPanel::RegisterSection(std::move(section));
}

void DebuggableClassRenderer::RegisterMemberRenderer(std::type_index type, std::string_view member,
                                                     CallRenderer renderer) {
    const auto found = ClassInfos.find(type);
    // The class must be registered already; for an unknown one the call is ignored and not
    // remembered for later.
    if (found == ClassInfos.end()) return;
    // Replaces the renderer of every row with this member name, static or not, including one given
    // by DebugEdit. An unmatched name changes nothing.
    for (Rows* rows : {&found->second->staticRows, &found->second->instanceRows})
        for (Entry& entry : rows->Entries)
            if (entry.MemberInfo->name == member) entry.CustomRenderer = renderer;
}

// Returns whether a value was written or a button pressed, here or in an unfolded sub-object.
bool DebuggableClassRenderer::RenderDebuggableClass(const DebugObject& instance, bool recursive) {
    if (const auto found = ClassInfos.find(instance.type); found != ClassInfos.end())
        return RenderDebuggableClassInfo(instance, *found->second, recursive);
    DrawError(Format("Could not find class information for {0}", TypeUtils::Name(instance.typeName)));
    return false;
}

bool DebuggableClassRenderer::DrawSubclass(const std::string& caption, const std::string& valueText,
                                           const DebugObject& value, bool recursive) {
    // An object that refers back to one around it would unfold for ever.
    static std::vector<uint64_t> path;
    // If A refers to B and B back to A, the path is A, B when A comes up again, and that inner A
    // is drawn closed although its id is marked open. Instances at the top of a page aren't on the
    // path, so one can unfold once more inside itself.
    const bool isOpen =
        OpenedSubclasses.contains(value.id) && std::ranges::find(path, value.id) == path.end();

    const GuiVertical frame(isOpen ? DebugPanel::CloseButtonStyle : DebugPanel::OpenButtonStyle);
    {
        const GuiHorizontal header;
        bool isPressed = Gui::Button(caption, DebugPanel::TitleStyle, Width(ItemLabelWidth));
        // The assignment doesn't short-circuit, so this button is drawn even when the caption was
        // pressed.
        isPressed |= Gui::Button(valueText, DebugPanel::TitleStyle);
        // Erasing returns 0 when the object was closed, and then it is opened. The change shows
        // from the next pass, as isOpen was read before.
        if (isPressed && OpenedSubclasses.erase(value.id) == 0) OpenedSubclasses.insert(value.id);
    }
    if (!isOpen) return false;

    struct Step {
        // Runs on an exception as well. RunPage catches those further out, and an id left on the
        // path would keep that object from unfolding again.
        ~Step() { path.pop_back(); }
    };
    path.push_back(value.id);
    const Step step;
    return RenderDebuggableClass(value, recursive);
}

}  // namespace torvex
