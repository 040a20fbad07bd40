// Plays the game as a person would: it reads the screen, touches what can be reached, and drives with a thumb.
//
//     ./play --headless --autoplay 20             until twenty races are driven; prints what it met
//     ./play --autoplay 3 --steps FOLDER          with a picture before each touch
#pragma once

#include <regex>
#include <set>

#include "engine/engine.h"
#include "tools/career_plan.h"
#include "tools/thumb.h"

namespace torvex::game {

class ScriptedPlayer : public EventSubscriber {
    REGISTERED(ScriptedPlayer)
public:
    static Ref<ScriptedPlayer> Create();  // it outlives scenes
    static void RunFromArguments();       // ends the program, with 0 when the player got through

    int racesToDrive = 0;
    // Before that he touches, drags and types anything, presses "back" when it suits least, and then looks for the hub.
    double secondsAtRandom = 0;
    // He does what texts, pointers and glowing buttons tell him, and nothing else.
    bool isAdvised = false;
    // At each lesson he first does something else, by the seed. Then a race must start soon.
    bool makesDetours = false;
    bool isPayer = false;       // he buys from the store and watches adverts, and does no other errands
    std::string pictureFolder;  // empty for no pictures

    // Before he races. Throws Error for a name that isn't in errands.cpp.
    void BeginWith(const std::string& errand);
    bool IsDone() const { return m_hasStarted && !m_play.IsRunning(); }
    // Errors in the log, and what he got stuck in.
    std::vector<std::string> Problems() const;
    const std::set<std::string>& ScreensSeen() const { return m_screensSeen; }
    // Between two races, without what he does in workshop and shop of his own accord.
    struct Way {
        std::string from;                  // the race before
        std::vector<std::string> touches;  // without those of a lesson
        int unasked = 0;                   // on what comes up by itself, lessons too
        bool hasEnded = false;
    };
    const std::vector<Way>& Ways() const { return m_ways; }
    static std::vector<std::string> BossesLeft();  // "Road C 2/7" for each tier that isn't won yet
    std::string Lacked() const;                    // the errands that came to nothing
    std::string Report() const;

    void OnStart() override {
        m_play = Start(Play());
        m_hasStarted = true;
    }
    void OnFixedUpdate() override;
    void OnDestroy() override;

protected:
    void Subscribe() override;

private:
    struct Control {
        std::string path;  // from its screen on: "RacePopup/Plate/Race"
        std::string text;  // of its labels
        Vector2 middle;
        Ref<Node> node;
        std::optional<Vector2> dragTo;  // for what has to come into view first
    };
    struct RaceResult {
        std::string name, tier;
        bool isWon;
        float seconds, lead;  // lead: over the rival
        int32_t difficulty, pp;
        std::string DifficultyName() const;
        std::string ToString() const;
    };

    static constexpr double kSecondsBetweenTouches = 1.2;
    static constexpr const char* kListToDrag = "a list of cars";

    static Ref<CarController> CarBeingDriven();  // none while the race stands still
    Routine Play();
    Routine PlayAtRandom();
    Routine ReturnToHub();
    Routine CompareWithBackend();
    static std::string ChooseDetour(Random& random);
    Routine MakeDetour();
    bool HasLessonsLeft() const;     // before which he makes detours
    std::string LastDetour() const;  // and how to repeat it
    Routine Wait(double seconds);
    Routine Drive();
    Routine Tap(Vector2 place);
    Routine Drag(Vector2 from, Vector2 to, bool flings = true);
    Routine DragAtRandom();
    Routine PressKey(std::string key, double seconds);
    Routine PressBack();
    void PressBackSoon();
    Routine PressBackAfter(double seconds);
    Routine TakePicture(std::string name);
    void Hold(const std::string& key);  // and lets go of the one before

    static std::vector<Control> ReachableControls();
    std::optional<Control> Choose(const std::vector<Control>& controls);
    static Vector2 FreePlace(const std::vector<Control>& controls);
    std::optional<Control> FartherInList(const std::vector<Control>& controls);
    std::optional<Control> FindSign(const std::vector<Control>& controls);
    std::optional<int> Appeal(const Control& control) const;  // none for what he leaves alone
    void NoteProgress();
    void CountTouch(const std::string& path);
    void ChooseErrand();
    bool IsOver(size_t errand) const;
    bool HasSeenItAll();

    Thumb m_thumb;
    CareerPlan m_plan;
    CareerStep m_step;
    std::regex m_way;                                 // that leads to its end
    std::string m_heldKey, m_lastTouch, m_seenCards;  // in a list of them
    bool m_goesBackInList = false;
    int m_dragsThisWay = 0;
    std::optional<size_t> m_errand;
    size_t m_nextErrand = 0, m_lastEvent = 0;  // after how many races
    std::optional<size_t> m_racesToLastBoss;
    size_t m_lastVisit = 0;  // after how many races
    std::string m_lesson;    // the last new one
    int m_touchesInLesson = 0;
    std::optional<int> m_touchesSinceDetour;  // or since the start; none once a race has started
    int m_touchesForErrand = 0, m_lossesInEvent = 0;
    std::set<std::string> m_happened;  // events and screens
    RouterSubscription m_gameEvents, m_passEvents;
    bool m_followsPlan = true, m_hasStarted = false;  // unless he is about an errand
    bool m_isAtRandom = false;
    bool m_isOfOwnAccord = false;  // his last touch; what it brings counts the same
    RoutineHandle m_back;          // that he is about to press
    RoutineHandle m_play;
    TextMap<int> m_touchesSinceProgress;  // by control
    double m_lastProgress = 0;            // real time
    double m_secondsWaited = 0;           // for fuel
    int m_touches = 0, m_pictures = 0;
    std::vector<std::string> m_problems, m_recentTouches;
    std::set<std::string> m_screensSeen, m_newsSinceRace;  // news: screens, and cards in lists
    std::vector<RaceResult> m_races;
    std::vector<Way> m_ways;
    std::vector<std::pair<size_t, std::string>> m_openedTiers;  // after how many races
};

}  // namespace torvex::game
