// The small tools that cars, cameras, screens and managers share.
#include "caught_log.h"
#include "content_folder.h"
#include "core/collections.h"
#include "core/events/game_event_codes.h"
#include "core/files.h"
#include "core/list.h"
#include "engine/app/app.h"
#include "engine/app/arguments.h"
#include "engine/app/main_thread.h"
#include "engine/engine.h"
#include "engine/input/global_touch_input.h"
#include "engine/object/deferred_action.h"
#include "engine/object/event_buffer.h"
#include "engine/object/layers.h"
#include "engine/object/lifecycle.h"
#include "engine/object/template_instance.h"
#include "engine/physics/raycast_mask.h"
#include "engine/resource/async_load.h"

namespace torvex {

TEST(Arguments, AnUnknownOptionIsNamedWithTheNearest) {
    // A value may begin with a dash, as -1 does, and the option that the help writes as -unittests
    // passes with two dashes and with = as well. So --headles is the one word to complain about.
    std::vector<std::string> words{"game", "--seed",         "-1", "--headles", "--unittests",
                                   "run",  "--unittests=run"};
    std::vector<char*> argv;
    for (std::string& word : words) argv.push_back(word.data());
    Arguments::Set(static_cast<int>(argv.size()), argv.data());
    const CaughtLog log;
    Arguments::Check("  --seed N  the seed\n  --headless  no window\n  -unittests run  the self tests\n");
    // The arguments are shared by the process, so just the program's name is left for the tests
    // that follow.
    Arguments::Set(1, argv.data());
    ASSERT_EQ(log.lines.size(), 1u);
    EXPECT_TRUE(log.lines[0].ends_with("There is no option --headles; --headless?"));
}

TEST(Arguments, AnOptionWithoutItsValueIsRefused) {
    struct Case {
        const char* name;
        std::vector<std::string> words;
        const char* fault;
    };
    // An empty fault means that Check accepts the words. The word after --data is its value unless
    // it is empty or itself an option, and the message takes the name FOLDER from the help text.
    const Case cases[] = {
        {"a value and a switch", {"--data", "here", "--headless"}, ""},
        {"an unset variable", {"--data", "--headless"}, "--data lacks its value: --data FOLDER"},
        {"an empty one", {"--data", ""}, "--data lacks its value: --data FOLDER"},
        {"the last word", {"--headless", "--data"}, "--data lacks its value: --data FOLDER"},
        {"a word for a number", {"--fps", "many"}, "--fps takes a number, not \"many\""}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        std::vector<std::string> words = Concatenate({"game"}, c.words);
        std::vector<char*> argv;
        for (std::string& word : words) argv.push_back(word.data());
        Arguments::Set(static_cast<int>(argv.size()), argv.data());
        std::string fault;
        try {
            Arguments::Check(
                "  --data FOLDER  the save\n  --fps N  frames a second\n  --headless  no window\n");
        } catch (const RangeError& error) {
            fault = error.what();
        }
        EXPECT_EQ(fault, c.fault);
        Arguments::Set(1, argv.data());
    }
}

class OnlyOne : public SingletonBehaviour<OnlyOne> {
    REGISTERED(OnlyOne)
};
DESCRIBE(OnlyOne, Component) {}

class PanelData : public DataAsset {
    REGISTERED(PanelData)
public:
    int32_t m_width = 7;
};
DESCRIBE(PanelData, DataAsset) { FIELDS(m_width); }

class Panel : public PersistentSingleton<Panel, PanelData> {
    REGISTERED(Panel)
};
// Helper has the same sub path, so both components share one node under the persistent root. The
// resource name finds nothing, so the panel falls back to data with the default width of 7.
DESCRIBE(Panel, Component) {
    ATTRIBUTE(PersistSubPath, "Debug Panel");
    ATTRIBUTE(PersistentResource, "NoSuchPanelData");
}

class Helper : public PersistentSingleton<Helper> {
    REGISTERED(Helper)
};
DESCRIBE(Helper, Component) { ATTRIBUTE(PersistSubPath, "Debug Panel"); }

class Simple : public SimpleSingleton<Simple> {
    REGISTERED(Simple)
};
DESCRIBE(Simple, Component) {}

using TrackCars = SerializableDictionary<std::string, int32_t>;
class DifficultyAsset : public DataAsset {
    REGISTERED(DifficultyAsset)
public:
    SerializableDictionary<Guid, TrackCars> m_car_track_data;
    IntShortDictionary m_record_lookup;
};
DESCRIBE(DifficultyAsset, DataAsset) { FIELDS(m_car_track_data, m_record_lookup); }

// A camera as it is dragged: notes what it reads.
class DraggedCamera : public Component {
    REGISTERED(DraggedCamera)
public:
    void OnCreate() override { GlobalTouchInput::EnsureExists(); }
    void OnFixedUpdate() override { Read("fixed"); }
    void OnUpdate() override { Read("update"); }
    // Notes one line for each touch, with -1 where the finger has no last place: a finger at 20
    // that was at 10 reads "20 after 10".
    void Read(const char* when) {
        for (const Touch& touch : GlobalTouchInput::Touches) {
            const Touch* last = GlobalTouchInput::FindLast(touch.fingerId);
            m_seen.push_back(
                Format("{0}: {1} after {2}", when, touch.position.x, last ? last->position.x : -1));
        }
    }
    std::vector<std::string> m_seen;
};
DESCRIBE(DraggedCamera, Component) {}

namespace {

// Several tests expect exactly one error, so this count has to start from zero in each of them.
int& g_errors = CaughtLog::errors;

class Tools : public testing::Test {
protected:
    // The next test would see what this one leaves: a stopped clock, nodes in the scene, and nodes
    // under the persistent root, which outlive a scene and have to be cleared on their own.
    void TearDown() override {
        Clock::SetScale(1);
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        Lifecycle::DestroyChildren(Lifecycle::PersistentRoot());
        Lifecycle::EndFrame();
    }
    CaughtLog log;
    static void RunFrames(int count) {
        for (int i = 0; i < count; ++i) App::RunFrame();
    }
};

// ---------------------------------------------------------------- work across frames

TEST_F(Tools, DeferredActionsWaitForTheirClock) {
    std::string done;
    DeferredAction::Invoke(0.1f, [&] { done += "game "; });
    DeferredAction::InvokeAfterRealTime(0.1f, [&] { done += "real "; });
    DeferredAction::InvokeNextFrame([&] { done += "next "; });
    DeferredAction::InvokeNextFrame([] { throw Error("no"); });
    Clock::SetScale(0);
    EXPECT_EQ(done, "");
    // The time scale of 0 stops the game's clock but neither frames nor real time. A frame lasts
    // 0.04 seconds here, so 0.1 is not over after one frame but is after five. The action that
    // throws costs one logged error and stops none of the others.
    RunFrames(1);
    EXPECT_EQ(done, "next ");
    EXPECT_EQ(g_errors, 1);
    RunFrames(4);
    EXPECT_EQ(done, "next real ");
    Clock::SetScale(1);
    // The game clock stood still until now, so the first action still has its whole 0.1 seconds to
    // wait.
    RunFrames(4);
    EXPECT_EQ(done, "next real game ");

    std::vector<float> progress;
    // A loop without duration reports 1 once and ends. The one of 0.08 seconds reports 0 at its
    // start, 0.04 / 0.08 = 0.5 a frame later and 1 at its end.
    RoutineLoop(0, [&](float share) { progress.push_back(share); }).Start();
    RoutineLoop(0.08f, [&](float share) { progress.push_back(share); }).Start();
    RunFrames(4);
    EXPECT_EQ(Join(progress, " "), "1 0 0.5 1");
}

std::string g_heard;

Routine WaitForEnd() {
    const EventWaiter::Result result =
        co_await EventWaiter(GameEventCode::Race_Finished, GameEventCode::Race_Quit);
    g_heard += Format("{0} {1}", result.code, result.parameter);
}

TEST_F(Tools, EventsWaitAndAreWaitedFor) {
    g_heard.clear();
    RoutineHelper::StartRoutine(WaitForEnd());
    const Ref<EventBuffer> buffer = Node::Make("Buffer")->Add<EventBuffer>();
    // The answer to the first event enters the buffer while that event is being sent, so it has to
    // wait for the next frame. The subscription is held in a variable so that it lasts through the
    // test.
    const auto again =
        EventRouter::Global().Subscribe([&] { buffer->BufferEvent(GameEventCode::Race_Quit, 7); },
                                        std::vector<EventCode>{GameEventCode::Race_Started});
    buffer->BufferEvent(GameEventCode::Race_Started);
    EXPECT_EQ(g_heard, "");
    RunFrames(2);  // sent late in the first frame, heard in the second
    EXPECT_EQ(g_heard, "GameEventCode.Race_Quit 7");
}

// ---------------------------------------------------------------- singletons

TEST_F(Tools, OneInstanceClaimsThePlace) {
    const Ref<OnlyOne> first = Node::Make("First")->Add<OnlyOne>();
    EXPECT_EQ(OnlyOne::Instance(), first);
    // The second one is reported and does not take the place, so its end must not clear the
    // instance either.
    const Ref<OnlyOne> second = Node::Make("Second")->Add<OnlyOne>();
    EXPECT_EQ(g_errors, 1);
    DestroyNow(second->GetNode());
    EXPECT_EQ(OnlyOne::Instance(), first);
    DestroyNow(first->GetNode());
    EXPECT_FALSE(OnlyOne::Instance());

    EXPECT_EQ(Simple::Instance(), Simple::Instance());
    EXPECT_EQ(All<Simple>().size(), 1u);
    DestroyableSingleton::DestroyAll();
    RunFrames(1);
    EXPECT_TRUE(All<Simple>().empty());
}

TEST_F(Tools, PersistentOnesShareTheirPathAndSurviveScenes) {
    EXPECT_TRUE(Panel::Create());
    EXPECT_FALSE(Panel::Create());
    EXPECT_FALSE(Panel::Instance()->ResourceExists());
    EXPECT_EQ(Panel::Instance()->GetData()->m_width, 7);
    EXPECT_EQ(Helper::Create()->GetNode(), Panel::Instance()->GetNode());
    RoutineHelperBehaviour::Create();

    const Ref<Node> persist = Node::FindFromRoot("/Persist");
    // One child is the node that Panel and Helper share, the other belongs to
    // RoutineHelperBehaviour.
    EXPECT_EQ(persist->ChildCount(), 2);
    Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    Lifecycle::EndFrame();
    EXPECT_TRUE(persist && Panel::Instance());
    EXPECT_EQ(Panel::Instance()->Path(), "/Persist/Debug Panel (Panel)");
}

// ---------------------------------------------------------------- trees and templates

TEST_F(Tools, WalksCopeWithWhatIsDestroyed) {
    const Ref<Node> top = Node::Make("T"), a = Node::Make("A", top), b = Node::Make("B", top);
    Node::Make("C", a);
    std::string paths;
    // With true the top's own name begins each path; without it, as below, the top has an empty
    // path.
    for (const auto& [path, node] : NodeWalk(top, true)) paths += path + " ";
    EXPECT_EQ(paths, "T T/A T/A/C T/B ");
    // The number is how many names are left out from the top: T/A, then A with 1, then nothing, as
    // 9 is more than there are.
    EXPECT_EQ(HierarchyPath(*a) + HierarchyPath(*a, 1) + HierarchyPath(*a, 9), "T/AA");
    EXPECT_EQ(GetNamedChild(*top, "B"), b);
    top->SetLocalScale({2, 2, 2});
    a->SetLocalScale({1, 3, 1});
    // The scales multiply on the way up: (1, 3, 1) by (2, 2, 2).
    EXPECT_EQ(ScaleFrom(*a, *top), Vector3(2, 6, 2));
    EXPECT_EQ(ScaleFrom(*a, *b), Vector3(2, 6, 2));  // no ancestor: up to the root

    paths.clear();
    for (const auto& [path, node] : NodeWalk(top)) {
        paths += path + " ";
        // After this the walk must not go to C, the child of the destroyed node, but go on with B.
        if (path == "A") DestroyNow(node);
    }
    EXPECT_EQ(paths, " A B ");
}

TEST_F(Tools, TemplatesStandInForThemselves) {
    const std::string folder = testing::TempDir() + "stand-ins";
    const auto write = [&](const std::string& name, const std::string& text) {
        ReplaceFile(folder + "/templates/" + name + ".yaml", text);
    };
    // Each file names the next in a TemplateInstance, so making Outer has to make Middle and then
    // Inner inside it.
    write("Inner", "node: Inner\n");
    write("Middle", "node: Middle\ncomponents: [{TemplateInstance: {m_template: Inner}}]\n");
    write(
        "Outer",
        "node: Outer\ncomponents: [{TemplateInstance: {m_template: Middle, m_localRotation: [0, 90, 0]}}]\n");
    const ContentFolder content(folder);
    const Ref<Node> parent = Node::Make("Parent");
    parent->SetLocalPose({{5, 0, 0}, FromEuler({0, 45, 0})});
    parent->SetLocalScale({2, 2, 2});
    const Ref<Node> outer = TemplateUtils::InstantiateTemplate("Outer", parent);
    EXPECT_EQ(outer->Position(), Vector3(5, 0, 0));
    // The parent doubles the size, so 0.5 keeps the new node at a size of 1, while its place is
    // the parent's.
    EXPECT_EQ(outer->LocalScale(), Vector3(0.5f));
    ASSERT_TRUE(outer->FindNode("Middle/Inner"));
    EXPECT_NEAR(ToEuler(outer->FindNode("Middle")->LocalRotation()).y, 90, 0.01);
    EXPECT_FALSE(outer->FindNode("Middle")->Find<TemplateInstance>()->IsEnabled());
    EXPECT_EQ(g_errors, 0);
    EXPECT_FALSE(TemplateUtils::InstantiateTemplate("Missing", parent));
    EXPECT_EQ(g_errors, 1);
}

// ---------------------------------------------------------------- loading

class Picture : public Resource {
public:
    static constexpr std::string_view kFolder = "pictures";
    // Just counts the call, so the files may be empty. Workers may call it on other threads, hence
    // the atomic count, which nothing sets back.
    static Shared<Picture> FromFile(const std::string&) {
        ++s_reads;
        return Make<Picture>();
    }
    static inline std::atomic<int> s_reads = 0;
};

TEST_F(Tools, AFewPicturesBeginInEachFrame) {
    const std::string folder = testing::TempDir() + "album";
    for (int i = 0; i < 10; ++i) ReplaceFile(Format("{0}/pictures/{1}.png", folder, i), "");
    const ContentFolder content(folder);
    const Ref<AsyncLoadDelegate> loader = Node::Make("Loader")->Add<AsyncLoadDelegate>();
    std::string order;
    // The order gets the note for a loaded picture and a dash for one that could not be loaded.
    // The note "!" throws after it was written.
    const auto ask = [&](const std::string& name, const std::string& note) {
        loader->LoadResource<Picture>(name, [&order, note](const Shared<Picture>& picture) {
            order += picture ? note : "-";
            if (note == "!") throw Error("no");
        });
    };
    for (int i = 0; i < 10; ++i) ask(std::to_string(i), "");
    // Picture 0 is asked for three times but read once, so there are ten reads in all, six begun
    // in the first frame and four in the second. A callback that throws does not keep the next one
    // from its call.
    ask("0", "!");
    ask("0", "b");
    // Waiting for the workers after the frame makes the count final before it is checked.
    const auto framesUntil = [&](int reads) {
        App::RunFrame();
        Workers::Finish();
        EXPECT_EQ(Picture::s_reads, reads);
    };
    framesUntil(6);
    framesUntil(10);
    EXPECT_EQ(order, "!b");
    EXPECT_EQ(g_errors, 1);
    ask("missing", "");
    loader->LoadWWW("file:///etc/hostname", [&](const HttpResponse* page) { order += page ? "page" : "x"; });
    while (order.size() < 4) App::RunFrame();
    // The missing picture and the page that does not come are independent, and either may answer
    // first.
    EXPECT_TRUE(order == "!b-x" || order == "!bx-") << order;
}

TEST_F(Tools, DictionariesLieInFiles) {
    DifficultyAsset asset;
    const Guid one = *Guid::Parse(std::string(32, '1')), two = *Guid::Parse(std::string(32, '2'));
    asset.m_car_track_data = {{two, {{"Beach", 3}, {"Alps", 1}}}, {one, {}}};
    asset.m_record_lookup = {{30, 1}, {10, 2}};
    const std::string written = WriteYaml(asset.GetType(), &asset, 2);

    const std::string folder = testing::TempDir() + "tables";
    const ContentFolder content(folder);
    // Load could hand out an asset that is still in memory, so unused ones are dropped first. That
    // needs the last one to be let go, which is why same is set to null below.
    const auto read = [&](const std::string& text) {
        ReplaceFile(folder + "/data/Difficulties.yaml", "DifficultyAsset:\n" + text);
        Resources::Index({folder});
        Resources::UnloadUnused();
        return Resources::Load<DifficultyAsset>("Difficulties");
    };
    auto same = read(written);
    ASSERT_TRUE(same) << written;
    EXPECT_EQ(same->m_car_track_data, asset.m_car_track_data);
    EXPECT_EQ(same->m_record_lookup, asset.m_record_lookup);
    EXPECT_EQ(FirstItem(same->m_record_lookup).first, 30);
    same = nullptr;

    struct Case {
        const char* fields;
        int entries;  // -1: an error
    };
    // With a count of 2, two of three entries are read. A key that comes twice, or a count beyond
    // the lists, makes the load fail with one error.
    const Case cases[] = {
        {"{m_keys: [1, 2, 3], m_values: [1, 2, 3], m_serialized_count: 2}", 2},
        {"{m_keys: [1, 1], m_values: [1, 2], m_serialized_count: 2}", -1},
        {"{m_keys: [1], m_values: [1], m_serialized_count: 2}", -1},
        {"{}", 0},
    };
    for (const Case& c : cases) {
        const auto found = read(std::string("  m_record_lookup: ") + c.fields);
        EXPECT_EQ(found ? found->m_record_lookup.Count() : -1, c.entries) << c.fields;
    }
    EXPECT_EQ(g_errors, 2);
}

TEST_F(Tools, SetsKeepTheirOrder) {
    OrderedSet<int> set{3, 1, 2, 3};
    EXPECT_EQ(set.ToList(), (std::vector{3, 1, 2}));
    EXPECT_EQ(set.ToSortedList(), (std::vector{1, 2, 3}));
    // Takes out the first one, 3, and leaves 1, 2. Adding 3 again puts it at the end, and without
    // 1 the set is 2, 3.
    EXPECT_EQ(set.TakeOne(), 3);
    EXPECT_TRUE(set.Add(3) && !set.Add(1) && set.Remove(1));
    EXPECT_EQ(set.ToList(), (std::vector{2, 3}));
    set.Clear();
    EXPECT_THROW(set.TakeOne(), RangeError);

    OrderedMap<std::string, int> map;
    // The key b is set twice and ends as 2, like c, so the sum below is 99 + 2 = 101. After a and
    // 0 are gone the order is b, c, 1 and so on, so the third key is 1.
    Initialise(map, {"a", "b"}, 1);
    Initialise(map, {"b", "c"}, 2);
    map.Remove("a");
    for (int i = 0; i < 100; ++i) map.Set(std::to_string(i), i);
    map.Remove("0");
    EXPECT_EQ(*map.Find("99") + *map.Find("c"), 101);
    EXPECT_EQ(map.begin()->first + (map.begin() + 2)->first, "b1");
}

// ---------------------------------------------------------------- touches

TEST_F(Tools, AllCamerasSeeTheSameTouches) {
    const Ref<DraggedCamera> one = Node::Make("One")->Add<DraggedCamera>(),
                             two = Node::Make("Two")->Add<DraggedCamera>();
    RunFrames(1);
    // Feeds one event of finger 1, runs a frame and returns what a camera noted. Both lists are
    // emptied, so each call sees its own frame alone.
    const auto frame = [&](WindowEvent::Kind kind, float x, float timeScale) {
        Clock::SetScale(timeScale);
        Touches::Feed({kind, 1, {x, 5}, ""});
        App::RunFrame();
        EXPECT_EQ(one->m_seen, two->m_seen);
        return Join(std::exchange(one->m_seen, {}), ", ") + (two->m_seen.clear(), "");
    };
    // A frame at full speed holds two fixed steps, at half speed one, and with the clock stopped
    // none, while the update comes in all three.
    EXPECT_EQ(frame(WindowEvent::Kind::PointerDown, 10, 1),
              "fixed: 10 after -1, fixed: 10 after -1, update: 10 after -1");
    EXPECT_EQ(frame(WindowEvent::Kind::PointerMoved, 20, 0), "update: 20 after 10");
    // The last place is that of the frame before, so the fixed step and the update both say 20.
    EXPECT_EQ(frame(WindowEvent::Kind::PointerMoved, 30, 0.5f), "fixed: 30 after 20, update: 30 after 20");

    // An ignored finger is not seen until it is lifted; that takes it off the list, and its next
    // touch counts as new.
    GlobalTouchInput::Instance()->IgnoreFingers = {1};
    EXPECT_EQ(frame(WindowEvent::Kind::PointerMoved, 40, 0), "");
    EXPECT_EQ(frame(WindowEvent::Kind::PointerUp, 40, 0), "");
    EXPECT_TRUE(GlobalTouchInput::Instance()->IgnoreFingers.empty());
    EXPECT_EQ(frame(WindowEvent::Kind::PointerDown, 50, 0), "update: 50 after -1");
    Touches::CancelAll();
    RunFrames(2);

    for (int finger = 1; finger <= 17; ++finger)
        Touches::Feed({WindowEvent::Kind::PointerDown, finger, {1, 1}, ""});
    RunFrames(1);
    EXPECT_EQ(GlobalTouchInput::Touches.size(), 16u);
    Touches::CancelAll();
    RunFrames(2);
    EXPECT_TRUE(GlobalTouchInput::Touches.empty());
}

TEST_F(Tools, MasksLeaveTheCarOut) {
    const uint32_t car = RaycastMask::GetIncludeMask(RaycastMask::eLayers::Car);
    EXPECT_EQ(car, Layers::Mask({"CarCollider", "CarWheel", "RenderToDepthProxy"}));
    // All layers but the car's, with the highest bit left out as well.
    EXPECT_EQ(RaycastMask::GetMask(RaycastMask::eLayers::Car), 0x7FFFFFFFu & ~car);
    EXPECT_EQ(RaycastMask::GetLayer(RaycastMask::eLayers::Car), Layers::Find("CarCollider"));
    EXPECT_FALSE(RaycastMask::GetLayer(RaycastMask::eLayers::None));
}

}  // namespace
}  // namespace torvex
