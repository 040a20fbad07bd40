/*
 * Checks how nodes and components live: the order of their notices, late activation, destruction,
 * errors, places in the world, building from YAML templates, and routines that wait across frames.
 * Test components append a word to one shared string for what happens to them, and a test takes
 * that string, which empties it, and compares it with the expected sentence. Each check therefore
 * sees just what happened since the last one, so the order of the calls to Taken matters. Template
 * texts go through a parser that either gathers the faults or fails the test. After each test the
 * scene and the string are emptied.
 */
#include <filesystem>

#include "caught_log.h"
#include "content_folder.h"
#include "core/files.h"
#include "core/list.h"
#include "engine/app/app.h"
#include "engine/engine.h"
#include "engine/object/lifecycle.h"

namespace torvex {
namespace {

std::string g_notices;  // what happened, word by word

void Note(const std::string& word) { g_notices += (g_notices.empty() ? "" : " ") + word; }
std::string Taken() { return std::exchange(g_notices, ""); }

}  // namespace

// Writes down every notice that it gets.
class Witness : public Component {
    REGISTERED(Witness)
public:
    void OnCreate() override { Note("create"); }
    void OnEnable() override { Note("enable"); }
    void OnStart() override { Note("start"); }
    void OnFixedUpdate() override { Note("fixed"); }
    void OnUpdate() override {
        Note("update");
        // The flag is cleared before the new witness is made, and that one's own flag is false, so
        // the chain ends after one.
        if (m_makesAnother) {
            m_makesAnother = false;
            Node::Make("Another")->Add<Witness>();
        }
    }
    void OnLateUpdate() override { Note("late"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }
    void Press(float strength) { m_strength = strength; }
    // Throws a NoneError while m_friend is unset or destroyed, which gives the tests an operation
    // that fails.
    void Fail() { m_friend->Press(1); }

    bool m_makesAnother = false;
    float m_strength = 0;
    Ref<Witness> m_friend;
    std::vector<Ref<Witness>> m_friends;
    std::vector<Action> m_onPressed;
};
// Templates, actions and Send find fields and operations by the names listed here; m_makesAnother
// isn't among them and is set from code.
DESCRIBE(Witness, Component) {
    FIELDS(m_strength, m_friend, m_friends, m_onPressed);
    OPERATIONS(Press, Fail);
}

class Early : public Component {
    REGISTERED(Early)
public:
    void OnUpdate() override { Note("early"); }
};
// A lower order runs sooner: this component is added after the witness, yet its update comes
// first.
DESCRIBE(Early, Component) { ORDER(-1000); }

namespace {

class Objects : public testing::Test {
protected:
    void TearDown() override {
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        Lifecycle::EndFrame();
        // Drops the words noted while the scene was cleared, which would otherwise open the next
        // test's sentence.
        Taken();
    }
};

TEST_F(Objects, GetTheirNoticesInOrder) {
    const Ref<Witness> witness = Node::Make("One")->Add<Witness>();
    witness->m_makesAnother = true;
    EXPECT_EQ(Taken(), "create enable");

    Node::Make("Two")->Add<Early>();
    App::RunFrame();
    EXPECT_EQ(Taken(),
              "start fixed fixed early update create enable late");  // the new one joins in the next frame
    App::RunFrame();
    // Each frame has two fixed steps here, so two witnesses give four. Only the new one still had
    // its start to come.
    EXPECT_EQ(Taken(), "start fixed fixed fixed fixed early update update late late");

    DestroyNow(Node::FindFromRoot("/Another"));
    EXPECT_EQ(Taken(), "disable destroy");
    // Destroy waits for the end of the frame, so the witness still gets its fixed, update and late
    // notices, while DestroyNow above acts within the call. The Ref held here doesn't keep the
    // object alive; it turns false.
    Destroy(witness);
    App::RunFrame();
    EXPECT_EQ(Taken(), "fixed fixed early update late disable destroy");
    EXPECT_FALSE(witness);
}

TEST_F(Objects, WaitForTheirFirstActivation) {
    const Ref<Node> node = Node::Make("Sleeper");
    node->SetActive(false);
    const Ref<Witness> witness = node->Add<Witness>();
    App::RunFrame();
    EXPECT_EQ(Taken(), "");
    node->SetActive(true);
    EXPECT_EQ(Taken(), "create enable");
    // Switched off before its first frame, so neither start nor update ever comes.
    witness->SetEnabled(false);
    App::RunFrame();
    EXPECT_EQ(Taken(), "disable");
}

TEST_F(Objects, AnErrorEndsOnlyItsNotice) {
    const Ref<Witness> witness = Node::Make("One")->Add<Witness>();
    witness->m_friend = Node::Make("Two")->Add<Witness>();
    DestroyNow(witness->m_friend);
    EXPECT_THROW(witness->m_friend->Press(1), NoneError);
    // True means that an operation of this name was found, not that it succeeded; an unknown name
    // gives false.
    EXPECT_TRUE(witness->GetNode()->Send("Fail"));  // logged, and the game goes on
    EXPECT_FALSE(witness->GetNode()->Send("Fly"));
}

TEST_F(Objects, KnowTheirPlace) {
    const Ref<Node> parent = Node::Make("Parent"), child = Node::Make("Child", parent);
    child->SetLocalPosition({0, 0, 2});
    const uint64_t version = child->TransformVersion();
    // Only the parent moves, yet the child's version grows as well. The child ends at 1 + 2 = 3
    // along x, and leaving its parent keeps that place in the world.
    parent->SetRotation(FromEuler({0, 90, 0}));
    parent->SetPosition({1, 0, 0});
    EXPECT_GT(child->TransformVersion(), version);
    EXPECT_NEAR(child->Position().x, 3, 1e-5);  // positive yaw turns right: forward becomes +x
    child->SetParent(nullptr);
    EXPECT_NEAR(child->Position().x, 3, 1e-5);
    EXPECT_NEAR(child->LocalPosition().x, 3, 1e-5);
}

// ---------------------------------------------------------------- templates

Shared<Template> Read(const std::string& text, std::string* faults = nullptr) {
    // Without a string to gather them in, a fault fails the test; with one it becomes a line made
    // of file, line number and text.
    return Template::FromYaml(ParseYaml(text, "Test.yaml"), "Test.yaml",
                              [faults](const std::string& file, int line, const std::string& what) {
                                  if (faults)
                                      *faults += file + ":" + std::to_string(line) + ": " + what + "\n";
                                  else
                                      ADD_FAILURE() << what;
                              });
}

TEST_F(Objects, ATemplateThatIsMadeOfItselfIsReported) {
    const std::string folder =
        (std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string();
    ReplaceFile(folder + "/templates/Ring.yaml", "node: Ring\nchildren: [{template: HalfRing}]\n");
    ReplaceFile(folder + "/templates/HalfRing.yaml", "node: Half\nchildren: [{template: Ring}]\n");
    {
        // The block ends the use of the folder before it is removed from disk, and the scene is
        // emptied while the folder is still in use.
        const ContentFolder content(folder);
        const CaughtLog log;
        EXPECT_TRUE(Instantiate("Ring"));
        EXPECT_NE(Join(CaughtLog::lines, "\n").find("Ring.yaml is made of itself"), std::string::npos);
        EXPECT_NE(Join(CaughtLog::lines, "\n").find("HalfRing.yaml:2: "), std::string::npos);
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
    }
    std::filesystem::remove_all(folder);
}

TEST_F(Objects, ComeFromTemplates) {
    const Ref<Node> top = Instantiate(*Read(R"(
node: Top
layer: UI
components:
  - Witness: {m_strength: 2.5, m_friend: Inner/Deep, m_friends: [Inner, Inner/Deep], m_onPressed: [Inner/Witness.Fail, {call: Witness.Press, with: 7}]}
children:
  - node: Inner
    position: [1, 2, 3]
    components: [Witness]
    children:
      - {node: Deep, active: false, components: [{Witness: {m_friend: ..}}]}
)"));
    // Deep is inactive, so only two of the three witnesses report. Both are created before either
    // is enabled.
    EXPECT_EQ(Taken(), "create create enable enable");
    const Ref<Witness> witness = top->Find<Witness>();
    EXPECT_EQ(witness->m_strength, 2.5f);
    ASSERT_TRUE(witness->m_friend);
    EXPECT_EQ(witness->m_friend->Path(), "/Top/Inner/Deep (Witness)");
    EXPECT_EQ(witness->m_friend->m_friend, witness->m_friends[0]);
    EXPECT_EQ(top->FindNode("Inner")->Layer(), top->Layer());
    EXPECT_EQ(top->FindNode("Inner")->LocalPosition(), Vector3(1, 2, 3));
    // The first action fails, as the witness of Inner has no friend. The second is called all the
    // same and sets 7.
    InvokeAll(witness->m_onPressed);
    EXPECT_EQ(witness->m_strength, 7);
}

TEST_F(Objects, FaultsInTemplatesAreNamed) {
    struct Case {
        const char *text, *fault;
    };
    const Case cases[] = {
        {"node: A\ncomponents:\n  - Witness: {m_strenth: 1}",
         "Test.yaml:3: Witness has no field m_strenth; m_strength?\n"},
        {"node: A\ncomponents:\n  - Witnes", "Test.yaml:3: there is no component Witnes; Witness?\n"},
        {"node: A\ncomponents:\n  - Witness: {m_strength: strong}",
         "Test.yaml:3: \"strong\" is no number that fits\n"},
        {"node: A\nlayr: UI", "Test.yaml:2: a node has no layr; layer?\n"},
        {"node: A\ncomponents:\n  - Witness: {m_onPressed: Witness.Pres}",
         "Test.yaml:3: Witness has no operation Pres; Press?\n"},
    };
    for (const Case& c : cases) {
        std::string faults;
        EXPECT_TRUE(Instantiate(*Read(c.text, &faults)));  // the rest of the file counts
        EXPECT_EQ(faults, c.fault);
    }
}

// ---------------------------------------------------------------- routines

class RoutineHost : public Component {
    REGISTERED(RoutineHost)
public:
    // The word is taken by value: the routine goes on after the call has returned, when a
    // reference to a passed temporary would be dead.
    Routine Run(std::string word) {
        for (int count = 3; count > 0; --count) {
            Note(std::to_string(count));
            co_await Seconds(0.1);
        }
        co_await Blink(word + "!", 2);
        Note("done");
    }
    Routine Blink(std::string word, int times) {
        for (int i = 0; i < times; ++i) {
            Note(word);
            co_await NextFrame();
        }
    }
    Routine StopsItself() {
        const std::string big(100, 'x');
        // This wait lets Start return and the caller store the handle in m_self before Stop reads
        // it.
        co_await NextFrame();
        Stop(m_self);
        Note("after stop " + std::to_string(big.size()));  // still runs to its next wait
        co_await NextFrame();
        Note("never");
    }
    Routine Fails() {
        // The error thrown inside passes through the await and ends this routine as well.
        co_await FailsInside();
        Note("never");
    }
    Routine FailsInside() {
        co_await EndOfFrame();
        m_none->GetNode();
    }
    Routine WaitsFor(RoutineHandle other) {
        co_await other;
        Note("the other ended");
    }
    RoutineHandle m_self;
    Ref<RoutineHost> m_none;
};
DESCRIBE(RoutineHost, Component) {}

void RunFrames(int count) {
    for (int i = 0; i < count; ++i) App::RunFrame();
}

TEST_F(Objects, RoutinesWaitStopAndDieWithTheirHost) {
    const int others = Routines::Count();  // services of earlier tests may still run theirs
    const Ref<RoutineHost> host = Node::Make("Host")->Add<RoutineHost>();
    host->m_self = host->Start(host->Run("go"));
    EXPECT_EQ(Taken(), "3");  // the first step runs inside the call
    host->Start(host->WaitsFor(host->m_self));
    Clock::SetScale(0);
    RunFrames(10);
    EXPECT_EQ(Taken(), "");  // game time stands still
    Clock::SetScale(1);
    // At 0.04 s a frame, a wait of 0.1 s takes three frames, so three waits and the two frames of
    // Blink need 11.
    RunFrames(12);
    EXPECT_EQ(Taken(), "2 1 go! go! done the other ended");
    EXPECT_FALSE(host->m_self.IsRunning());

    host->m_self = host->Start(host->StopsItself());
    host->Start(host->Fails());
    RunFrames(3);
    EXPECT_EQ(Taken(), "after stop 100");

    host->Start("word", host->Run("a"));
    // A second start under the same name ends the first routine, but the count shows both until
    // the next frame.
    host->Start("word", host->Run("b"));
    EXPECT_EQ(Routines::Count() - others, 2);
    RunFrames(1);
    EXPECT_EQ(Routines::Count() - others, 1);  // the name was taken over
    // A host that is switched off loses its routines, just as a destroyed one does below.
    host->GetNode()->SetActive(false);
    RunFrames(1);
    EXPECT_EQ(Routines::Count() - others, 0);
    host->GetNode()->SetActive(true);
    host->Start(host->Run("c"));
    DestroyNow(host);
    RunFrames(1);
    EXPECT_EQ(Routines::Count() - others, 0);
}

}  // namespace
}  // namespace torvex
