// A small window to draw test scenes into, and ways to read its colours.
#pragma once

#include <gtest/gtest.h>

#include "engine/app/app.h"
#include "engine/app/window.h"
#include "engine/engine.h"
#include "engine/object/lifecycle.h"
#include "engine/render/camera.h"
#include "engine/render/capture.h"
#include "engine/render/mesh.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"

namespace torvex::pictures {

constexpr int kWidth = 320, kHeight = 180;

// A box with its middle at the origin, in one slot.
inline MeshData Box(const Vector3& size) {
    MeshData box;
    box.parts.push_back({"box", {}});
    for (int axis = 0; axis < 3; ++axis)
        for (const float side : {-1.0f, 1.0f}) {
            // Each side gets four corners of its own, 24 in all, because a corner shared by three
            // sides could hold just one normal. As along is the cross product of out and across,
            // it turns round with the side, and so the triangles wind the same way seen from
            // outside on all six.
            Vector3 out(0), across(0);
            out[axis] = side;
            across[(axis + 1) % 3] = 1;
            const Vector3 along = Cross(out, across);
            const auto first = static_cast<uint32_t>(box.vertices.size());
            for (const Vector2 corner : {Vector2(-1, -1), Vector2(1, -1), Vector2(1, 1), Vector2(-1, 1)})
                box.vertices.push_back({(out + across * corner.x + along * corner.y) * size * 0.5f, out});
            for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) box.parts[0].indices.push_back(first + corner);
        }
    return box;
}

inline Shared<Material> Plain(const Colour& colour) {
    const auto material = Make<Material>(Resources::Load<Shader>("solid"));
    material->Set("colour", colour);
    material->Set("roughness", 0.8f);
    return material;
}

// Each test has a scene of its own, in one window for all.
class Pictures : public testing::Test {
protected:
    static void SetUpTestSuite() {
        Window::Open("Tests", kWidth, kHeight);
        Renderer::Start();
        // The tests of this suite begin at level 1, so one that changes the level has to set it
        // back.
        Quality::SetLevel(1);
    }
    static void TearDownTestSuite() {
        // The scene goes while the renderer still runs, then the rest in the reverse order of the
        // start.
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        Lifecycle::EndFrame();
        Renderer::Stop();
        Window::Close();
    }
    void SetUp() override {
        m_eye = Node::Make("Eye")->Add<Camera>();
        m_eye->GetNode()->SetLocalPosition({0, 0, -10});
        m_eye->m_fieldOfView = 40;
    }
    void TearDown() override {
        Lifecycle::DestroyChildren(Lifecycle::SceneRoot());
        Lifecycle::EndFrame();
    }

    static Ref<MeshRenderer> PlaceBox(const Vector3& at, const Vector3& size, const Colour& colour) {
        const Ref<Node> node = Node::Make("Box");
        node->SetLocalPosition(at);
        const Ref<MeshRenderer> renderer = node->Add<MeshRenderer>();
        renderer->SetMesh(Make<Mesh>(Box(size)));
        renderer->SetMaterial(0, Plain(colour));
        return renderer;
    }
    // Runs frames until the capture is ready, at most 100. If none comes, the result still has the
    // size of the window, so ColourAt() can read it and the test fails by its colours.
    static Pixels TakePicture() {
        const auto answer = CaptureWindow();
        for (int frame = 0; frame < 100 && !answer.IsReady(); ++frame) App::RunFrame();
        return answer.IsReady() && answer.Get() ? *answer.Get() : Pixels(kWidth, kHeight);
    }
    // The average colour of a few pixels where a point of the world shows, 0 to 255.
    Vector3 ColourAt(const Pixels& picture, const Vector3& worldPoint) const {
        // ToScreen() counts y from the bottom but rows count from the top: of 180 rows, y 0 is row
        // 179. The point has to show at least a pixel inside the edge, as the 3 x 3 square isn't
        // clamped.
        const Vector3 spot = m_eye->ToScreen(worldPoint);
        Vector3 sum(0);
        for (int y = -1; y <= 1; ++y)
            for (int x = -1; x <= 1; ++x) {
                const uint8_t* pixel = picture.At(static_cast<int>(spot.x) + x,
                                                  picture.height - 1 - static_cast<int>(spot.y) + y);
                sum += Vector3(pixel[0], pixel[1], pixel[2]) / 9.0f;
            }
        return sum;
    }

    Ref<Camera> m_eye;
};

// True if the channel is more than one and a half times each of the others: (120, 70, 60) is
// mostly red, while grey and black are mostly nothing.
inline bool IsMostly(const Vector3& colour, int channel) {
    return colour[channel] > 1.5f * colour[(channel + 1) % 3] &&
           colour[channel] > 1.5f * colour[(channel + 2) % 3];
}

}  // namespace torvex::pictures
