// Which view the real camera takes, and how it gets there.
#include "engine/app/app.h"
#include "engine/camera/camera_blender.h"
#include "engine/engine.h"
#include "engine/object/lifecycle.h"
#include "engine/render/camera.h"

namespace torvex {
namespace {

class VirtualCameras : public testing::Test {
protected:
    void SetUp() override {
        m_real = Node::Make("Real")->Add<Camera>();
        m_real->GetNode()->Add<CameraBlender>();
    }
    void TearDown() override {
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        App::RunFrame();
    }
    static Ref<VirtualCamera> View(const char* name, const Vector3& place, int priority) {
        const Ref<VirtualCamera> view = Node::Make(name)->Add<VirtualCamera>();
        view->GetNode()->SetPosition(place);
        view->m_priority = priority;
        return view;
    }
    // Runs the frames first, so that the blender has chosen and moved before the place is read.
    Vector3 PlaceAfter(int frames) const {
        while (frames-- > 0) App::RunFrame();
        return m_real->GetNode()->Position();
    }
    Ref<Camera> m_real;
};

TEST(CameraPath, CarriesAViewThroughItsWaypointsAndRoundAgain) {
    const std::string text = R"(
node: Path
position: [0, 5, 0]
components: [{CameraPath: {m_waypoints: [[4, 0, 0], [0, 0, 4], [-4, 0, 0], [0, 0, -4]]}}]
children: [{node: View, components: [{VirtualCamera: {m_path: .., m_lookAt: ..}}]}])";
    const Ref<Node> path = Instantiate(*Template::FromYaml(ParseYaml(text, "Path"), "Path", LogContentError));
    VirtualCamera& camera = *path->FindInChildren<VirtualCamera>();
    // Whole positions are waypoints and the path is closed: with four of them, 6 means waypoint 2
    // and -1 means waypoint 3. Each place is raised by the path's own height of 5.
    for (const auto& [position, place] :
         {std::pair{1.0f, Vector3(0, 5, 4)}, {6.0f, {-4, 5, 0}}, {-1.0f, {0, 5, -4}}}) {
        camera.m_pathPosition = position;
        const Pose view = camera.Update().pose;
        EXPECT_LT(Length(view.position - place), 0.01f) << position;
        // The waypoints lie 4 from the centre, so the point 4 ahead of the view has to be the
        // centre it looks at.
        EXPECT_LT(Length(view.Point(kForward * 4.0f) - path->Position()), 0.01f);
    }
    DestroyNow(path);
}

TEST_F(VirtualCameras, TheBestOneIsShown) {
    View("Low", {1, 0, 0}, 1);
    const Ref<VirtualCamera> high = View("High", {2, 0, 0}, 5);
    EXPECT_EQ(PlaceAfter(1).x, 2);
    high->GetNode()->SetActive(false);
    EXPECT_EQ(PlaceAfter(1).x, 1);
    // Among equal priorities the view that came last wins.
    View("As high as the low one, but later", {3, 0, 0}, 1);
    EXPECT_EQ(PlaceAfter(1).x, 3);
}

TEST_F(VirtualCameras, GlideToAViewButNeverWhirlRound) {
    View("From", {0, 0, 0}, 1);
    // One frame with From shown gives the blender a view to glide from.
    PlaceAfter(1);
    const Ref<VirtualCamera> to = View("To", {10, 0, 0}, 2);
    to->m_blendIn = 0.4f;  // ten frames
    // The first frame of the blend still shows the old view; five more reach the middle, and five
    // after that the end.
    EXPECT_EQ(PlaceAfter(1).x, 0);
    EXPECT_TRUE(CameraBlender::IsBlending());
    EXPECT_NEAR(PlaceAfter(5).x, 5, 0.1f);
    EXPECT_NEAR(PlaceAfter(5).x, 10, 1e-4f);
    EXPECT_FALSE(CameraBlender::IsBlending());

    const Ref<VirtualCamera> back = View("Back", {20, 0, 0}, 3);
    back->m_blendIn = 0.4f;
    // The new view looks the opposite way, so in spite of its blend time it is taken at once.
    back->GetNode()->SetRotation(AngleAxis(180, kUp));
    EXPECT_EQ(PlaceAfter(1).x, 20);
}

TEST_F(VirtualCameras, LeaveAMovingViewWithoutAJolt) {
    const Ref<VirtualCamera> from = View("From", {0, 0, 0}, 1);
    PlaceAfter(1);
    from->GetNode()->SetPosition({3, 0, 0});  // as a car drives on
    View("To", {3, 8, 0}, 2)->m_blendIn = 0.4f;
    // The blend has to start from where From stands now, at x = 3, not from the 0 it showed a
    // frame ago.
    EXPECT_LT(Length(PlaceAfter(1) - Vector3(3, 0, 0)), 0.01f);
}

TEST_F(VirtualCameras, StandBesideWhatTheyFollowAndLookAtIt) {
    const Ref<Node> target = Node::Make("Target");
    target->SetWorldPose({{100, 0, 0}, AngleAxis(90, kUp)});  // it looks along x
    const Ref<VirtualCamera> view = View("Chase", {}, 1);
    view->m_follow = view->m_lookAt = target;
    view->m_followOffset = {0, 2, -5};
    // The offset is in the target's own axes: 5 behind something that looks along x is x = 95.
    // From 2 above, the view looks down along (5, -2, 0).
    EXPECT_NEAR(glm::distance(PlaceAfter(1), Vector3(95, 2, 0)), 0, 1e-3f);
    EXPECT_NEAR(glm::distance(m_real->GetNode()->Forward(), Normalised(Vector3(5, -2, 0))), 0, 1e-4f);
}

}  // namespace
}  // namespace torvex
