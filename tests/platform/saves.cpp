/*
 * Checks how saves turn into JSON tables and back, and how a save manager puts work off. Two small
 * save types, one inside the other, carry the attributes for renamed, deleted and unsaved fields.
 * The first test writes such a save, reads an older-looking table into another and clones the
 * result; the second lets one frame pass between queueing and running.
 */
#include "platform/saves/vantor_save.h"

#include "engine/app/app.h"
#include "engine/engine.h"
#include "platform/saves/vantor_save_manager.h"

namespace torvex::game {

class WheelSave : public VantorSave {
    REGISTERED(WheelSave)
public:
    int32_t m_size = 17;
};
DESCRIBE(WheelSave, VantorSave) { FIELDS(m_size); }

class PaintSave : public VantorSave {
    REGISTERED(PaintSave)
public:
    std::string m_paint = "red";
    int32_t m_gone = 1, m_shown = 2;
    Shared<WheelSave> m_wheel;
};
DESCRIBE(PaintSave, VantorSave) {
    FIELDS(m_paint, m_gone, m_shown, m_wheel);
    // Old saves are read under this name, while new ones are written under the field's own.
    FIELD_ATTRIBUTE(m_paint, Renamed, "m_colour");
    // Is still read from old saves, here as 9, but no longer written.
    FIELD_ATTRIBUTE(m_gone, Deleted, "m_gone");
    FIELD_ATTRIBUTE(m_shown, NonSerialized, "");
}

namespace {

TEST(Saves, BecomeTablesAndComeBack) {
    PaintSave save;
    save.m_wheel = Make<WheelSave>();
    // Extras hold keys that no field claims. They are written behind the fields, so data from
    // elsewhere isn't lost on the way.
    save.m_extras = JsonObject{{"later", Value(5)}};
    const JsonObject table = SerializeToDictionary(JsonObject::New(), save);
    EXPECT_EQ(ToJson(Value(table)), R"({"m_paint":"red","m_wheel":{"m_size":17},"later":5})");

    PaintSave read;
    read.m_extras = JsonObject::New();
    DeserializeFromDictionary({{"m_colour", Value("blue")},
                               {"m_gone", Value(9)},
                               {"m_shown", Value("text")},
                               {"m_wheel", Value(JsonObject{{"m_size", Value(19)}, {"lost", Value(1)}})},
                               {"later", Value(6)}},
                              read);
    EXPECT_EQ(read.m_paint, "blue");
    EXPECT_EQ(read.m_gone, 9);
    EXPECT_EQ(read.m_shown, 2);  // a value of another type
    EXPECT_EQ(read.m_wheel->m_size, 19);
    // Just "later" is left over: "m_colour" went to its field, and "lost" belonged to the inner
    // table.
    EXPECT_EQ(read.m_extras.Count(), 1);

    const auto clone = DeepClone(Dictionary<std::string, Shared<WheelSave>>{{"front", read.m_wheel}});
    // The clone has a wheel of its own, so setting it to 20 leaves the 19 in the first one.
    clone["front"]->m_size = 20;
    EXPECT_EQ(read.m_wheel->m_size, 19);
}

class Keeper : public VantorSaveManager<VantorSaveRoot> {
    REGISTERED(Keeper)
public:
    void LoadLater() {
        // The function uses the manager when the frame runs, so the manager has to live until
        // then.
        Queue([this] { m_current = Make<VantorSaveRoot>(); });
    }
};
DESCRIBE(Keeper, Component) {}

TEST(Saves, AManagerRunsWhatWasQueuedInTheNextFrame) {
    const Ref<Keeper> keeper = Keeper::Create<Keeper>();
    keeper->LoadLater();
    EXPECT_FALSE(Keeper::Current());
    App::RunFrame();
    EXPECT_TRUE(Keeper::Current());
    // There is no fixture to clean up, so the node is removed here, before another test could meet
    // it.
    DestroyNow(keeper->GetNode());
}

}  // namespace
}  // namespace torvex::game
