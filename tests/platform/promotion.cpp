// The way to the promotion library and back.
#include "platform/fresh_device.h"
#include "platform/zevo/zevo_manager.h"

namespace quillmark::zevo {
namespace {

// Stands in for the promotion library on both sides: what the game calls is written to m_calls,
// and Answer sends the library's replies to the node that takes them.
class Promotion : public game::FreshDevice {
protected:
    Promotion() {
        // The function holds the fixture's address, so the destructor has to take it back before
        // the fixture is gone.
        ZevoNativeHandler::SetNativeClass(
            [this](const std::string& method, const std::vector<Value>& arguments) {
                m_calls += method;
                for (const Value& argument : arguments)
                    m_calls += " " + (argument.IsNothing() ? "-" : Format("{0}", argument));
                m_calls += "; ";
            });
        m_manager = Node::Make("Promotion")->Add<ZevoManager>();
        m_manager->gameId = 10;
    }
    ~Promotion() override { ZevoNativeHandler::SetNativeClass(nullptr); }

    static void Answer(const char* operation, const char* text) {
        EXPECT_TRUE(Node::FindFromRoot("ZevoNativeHandler")->Send(operation, text));
    }
    std::string Calls() {
        // Reports wait for a frame, so one is run before the text is taken. Taking it empties
        // m_calls, and the next question shows just what came since.
        App::RunFrame();
        return std::exchange(m_calls, "");
    }

    // The icon's address is percent-encoded here and has to come out decoded.
    static constexpr const char* kGames =
        R"({"featureMap": {"more": [{"d": "Tugs", "gh": 7, "status": 1, "creatives": {"icon": "http%3A%2F%2Fa%2Fb"}}]},
            "xpromoId": "us"})";
    Ref<ZevoManager> m_manager;
    std::string m_calls;
};

TEST_F(Promotion, BeginsOnceTheLibraryAnswers) {
    m_manager->Initialize();
    EXPECT_EQ(Calls(), "initialize - 10 0 0 staging; ");
    m_manager->OnCrossPromoView(7, "more");
    // Data alone doesn't begin anything: the list stays empty, and the view reported a line
    // earlier is not sent on.
    Answer("HandleOnDataUpdated", kGames);
    EXPECT_TRUE(m_manager->GetCrossPromoInfo("more").empty()) << "it hasn't begun yet";
    EXPECT_EQ(Calls() + m_manager->GetCrossPromoId(), "");

    Answer("HandleOnInitializeComplete", kGames);
    ASSERT_EQ(m_manager->GetCrossPromoInfo("more").size(), 1u);
    const ZevoGameData game = m_manager->GetCrossPromoInfo("more")[0];
    // A creative that isn't there gives an empty text, so the sum is the name and the icon with
    // nothing behind them.
    EXPECT_EQ(game.gameName + game.getCreative("icon") + game.getCreative("carousel_ph"), "Tugshttp://a/b");
    EXPECT_EQ(game.crossPromoStatus, ZevoGameData::Status::started);
    EXPECT_TRUE(m_manager->GetCrossPromoInfo("carousel").empty());
    m_manager->Initialize();
    EXPECT_EQ(Calls(), "") << "it has begun";
}

TEST_F(Promotion, ReportsArriveInTheirOrderInTheNextFrame) {
    // The library's answer is enough to begin; Initialize isn't called in this test.
    Answer("HandleOnInitializeComplete", kGames);
    m_manager->OnCrossPromoView(7, "more");
    m_manager->OnCrossPromoClick(7, "more");
    m_manager->AcknowledgeCrossPromoComplete(8, "carousel");
    // Looks at m_calls itself, because Calls would run the frame that sends the reports.
    EXPECT_EQ(m_calls, "");
    EXPECT_EQ(Calls(), "viewHandle 7 more; clickHandle 7 more; updateClaimed 8 carousel; ");
    m_manager->OnAppPause(true);
    EXPECT_EQ(m_calls, "onApplicationPause True; ") << "at once: no frame may follow";
}

TEST_F(Promotion, AnAnswerThatCantBeReadChangesNothing) {
    int completed = 0;
    m_manager->OnCrossPromoComplete.Add([&](int32_t game, const std::string&) { completed = game; });
    // This is valid JSON but holds no data, so it must not count as a beginning.
    Answer("HandleOnInitializeComplete", "null");
    EXPECT_FALSE(m_manager->IsInitialized());
    Answer("HandleOnInitializeComplete", kGames);
    // After a good answer an unreadable one leaves the earlier data standing, so the id is still
    // "us".
    Answer("HandleOnDataUpdated", "<html>");
    EXPECT_EQ(m_manager->GetCrossPromoId(), "us");
    Answer("HandleOnComplete", R"({"gameId": 7, "placement": "more"})");
    EXPECT_EQ(completed, 7);
}

}  // namespace
}  // namespace quillmark::zevo
