#include "game/scenery/place_lighting.h"

#include <atomic>
#include <future>

#include "engine/object/layers.h"
#include "engine/object/scene.h"
#include "engine/render/mesh.h"
#include "engine/render/quality.h"
#include "engine/render/reflection.h"
#include "game/scenery/reflection_cubemap.h"
#include "game/scenery/shelter.h"

namespace torvex::game {
namespace {

constexpr float kSpacing = 3;  // metres from spot to spot
constexpr float kDarkest =
    0.3f;  // share of the sky's light that is left in a tunnel, by its lamps and its mouths
constexpr float kBounce = 0.16f;  // share of the sun's light that the walls of a lane throw onto a car
constexpr float kProbeHeight = 1.2f;

const std::vector<std::string> kMovingLayers = {"CarBody",     "CarWheel",  "AIGhost", "NoSurfaceCarBody",
                                                "FrontendCar", "Particles", "Debris",  "UI"};

Colour Root(const Vector3& light) {
    const Vector3 root = glm::sqrt(glm::max(light, 0.0f));
    return {root.x, root.y, root.z};
}

}  // namespace

DESCRIBE(PlaceLighting, Component) { FIELDS(m_roomSize); }

Ref<PlaceLighting> PlaceLighting::Along(const Spline& road) {
    s_road = &road;
    return Node::Make("Lighting of the road")->Add<PlaceLighting>();
}

void PlaceLighting::OnCreate() {
    const Spline* const road = std::exchange(s_road, nullptr);
    const Ref<SceneLighting> scene = First<SceneLighting>();
    if (scene && !scene->environment.empty())
        m_environment = Resources::Load<Environment>(scene->environment);
    if (!m_environment) m_environment = Make<Environment>();
    GatherLamps();

    if (road) {
        const std::vector<Spot> spots = Survey(*road);
        AddNodes(spots);
        AddBoxes(spots);
        AddMaps(spots);
    } else {
        const Vector3 floor = GetNode()->Position(), half = m_roomSize * Vector3(0.5f, 0, 0.5f);
        AddNode({floor, kShades, kShades});
        AddBox(floor + kUp * kProbeHeight, floor - half - kUp * 0.05f, floor + half + kUp * m_roomSize.y,
               true);
    }
}

void PlaceLighting::OnEnable() { ReflectionCubemaps::Find(); }
void PlaceLighting::OnDestroy() {
    ReflectionCubemaps::Free();
    ReflectionCubemaps::Find();  // those of other rooms, while the scene goes on
}

// ---------------------------------------------------------------- how much light comes down

// What hides the sky is lit by it too, so the light falls off late.
float PlaceLighting::SkyShare(int shade) {
    return Lerp(kDarkest, 1, std::sqrt(static_cast<float>(shade) / kShades));
}

bool PlaceLighting::Spot::IsEnclosed() const { return sky < kShades * 3 / 4; }

std::vector<PlaceLighting::Spot> PlaceLighting::Survey(const Spline& road) const {
    std::vector<Vector3> places;
    for (float way = 0; way < road.Length(); way += kSpacing)
        places.push_back(road.At(road.TF(way)).position);

    uint32_t moving = 0;
    for (const std::string& layer : kMovingLayers) moving |= Layers::Mask({layer});
    std::vector<std::pair<const MeshData*, Matrix4>> things;
    for (const Ref<MeshRenderer>& thing : All<MeshRenderer>())
        if (thing->IsEnabled() && !(moving >> thing->GetNode()->Layer() & 1) && thing->GetMesh())
            things.emplace_back(&thing->GetMesh()->Data(), thing->GetNode()->WorldMatrix());
    Shelter shelter(places);
    std::atomic<size_t> next = 0;
    const auto addAll = [&] {
        for (size_t i = next++; i < things.size(); i = next++)
            shelter.Add(*things[i].first, things[i].second);
    };
    {
        const std::future<void> helpers[] = {std::async(std::launch::async, addAll),
                                             std::async(std::launch::async, addAll),
                                             std::async(std::launch::async, addAll)};
        addAll();
    }

    // Without shadows the road is dark only in tunnels, where lamps hang. Below other roofs a car would be black on it.
    const bool hasShadows = Quality::Current().shadowPixels > 0;
    // The shadows of single trees and posts are the shadow picture's; the sun fades only where the sky is narrow too.
    std::vector<Vector2> shares;
    for (const Vector3& place : places) {
        if (!hasShadows && !LampNear(place)) {
            shares.emplace_back(1, 1);
            continue;
        }
        const float open = shelter.Openness(place);
        shares.emplace_back(Fraction(open, 0.05f, 0.9f), shelter.IsHidden(place, m_environment->ToSun())
                                                             ? Fraction(open, 0.5f, 0.85f)
                                                             : 1);
    }
    std::vector<Spot> spots;
    for (size_t i = 0; i < places.size(); ++i) {
        const Vector2 smooth =
            (shares[i > 0 ? i - 1 : i] + shares[i] * 2.0f + shares[std::min(i + 1, places.size() - 1)]) /
            4.0f;
        spots.push_back({places[i], ToInt32(smooth.x * kShades + 0.5f), ToInt32(smooth.y * kShades + 0.5f)});
    }
    return spots;
}

// ---------------------------------------------------------------- nodes

// Close together where the light changes, far apart where it doesn't.
void PlaceLighting::AddNodes(const std::vector<Spot>& spots) {
    constexpr size_t kAtLeastEvery = 8;
    const auto isLike = [&](size_t a, size_t b) {
        return b < spots.size() && spots[a].sky == spots[b].sky && spots[a].sun == spots[b].sun &&
               LampNear(spots[a].position) == LampNear(spots[b].position);
    };
    for (size_t i = 0; i < spots.size(); ++i)
        if (i % kAtLeastEvery == 0 || !isLike(i, i - 1) || !isLike(i, i + 1)) AddNode(spots[i]);
}

// The sun, the nearest lamp, and the sky from above; the ambient colour is mostly what ground and walls throw back.
void PlaceLighting::AddNode(const Spot& spot) {
    const Environment& air = *m_environment;
    const Vector3 above = air.SkyLight() * air.ambient, all = Lerp(air.ground * air.ambient, above, 0.5f);
    const Ref<Node> node = Node::Make("Lighting node", GetNode());
    node->SetPosition(spot.position);
    const Ref<SplineLightingNode> lights = node->Add<SplineLightingNode>();
    const float open = static_cast<float>(spot.sky) / kShades;
    const Vector3 fromWalls = air.sunColour * (air.sunStrength / kPi * kBounce * 4 * open * (1 - open));
    lights->AmbientColor = Root(all * SkyShare(spot.sky) + fromWalls);
    lights->Light1 = DirectionalLight(
        "Sun", spot.sun, air.ToSun(),
        air.sunColour * (air.sunStrength / kPi * static_cast<float>(spot.sun) / kShades), true);
    lights->Light2 = LampNear(spot.position);
    lights->Light3 = DirectionalLight("Sky", spot.sky, kUp, (above - all) * SkyShare(spot.sky), false);
}

// Nodes of one shade share it.
Ref<SplineLight> PlaceLighting::DirectionalLight(const char* name, int shade, const Vector3& from,
                                                 const Vector3& light, bool isSpecular) {
    const std::string title = Format("{0} {1}", name, shade);
    if (const Ref<Node> known = FindNode(title)) return known->Find<SplineLight>();
    const Ref<Node> node = Node::Make(title, GetNode());
    node->SetRotation(TurnFromTo(kForward, -from));
    const Ref<SplineLight> made = node->Add<SplineLight>();
    made->Color = Root(light);
    made->Specular = isSpecular;
    return made;
}

// Those that light only cars, and one for each lamp of the scene. That one's light falls off otherwise; they agree at
// half its range.
void PlaceLighting::GatherLamps() {
    for (const Ref<Light>& lamp : All<Light>()) {
        if (lamp->m_kind == Light::Kind::Sun || lamp->Find<SplineLight>()) continue;
        const Ref<SplineLight> light = lamp->GetNode()->Add<SplineLight>();
        light->Type = SplineLight::LightType::Point;
        light->Color = lamp->m_colour;
        light->Range = lamp->m_range;
        light->Intensity = 4 * std::sqrt(lamp->m_strength / kPi) / (lamp->m_range / 2);
    }
    m_lamps = All<SplineLight>();
    std::erase_if(m_lamps, [](const auto& lamp) { return lamp->Type != SplineLight::LightType::Point; });
}

Ref<SplineLight> PlaceLighting::LampNear(const Vector3& position) const {
    const auto depthIn = [&](const Ref<SplineLight>& lamp) {
        return lamp->Range - glm::distance(lamp->GetNode()->Position(), position);
    };
    const auto nearest = std::ranges::max_element(m_lamps, {}, depthIn);
    return nearest != m_lamps.end() && depthIn(*nearest) > 0 ? *nearest : nullptr;
}

// ---------------------------------------------------------------- boxes

// One for each stretch that is open or enclosed throughout. They reach into each other, so that cars blend them.
void PlaceLighting::AddBoxes(const std::vector<Spot>& spots) {
    constexpr size_t kShortest = 3, kLongest = 32;  // spots
    constexpr Vector3 kMargin{13, 9, 13};
    for (size_t first = 0, end; first < spots.size(); first = end) {
        end = std::min(first + kShortest, spots.size());
        const bool isEnclosed = spots[end - 1].IsEnclosed();
        while (end < spots.size() && end - first < kLongest && spots[end].IsEnclosed() == isEnclosed) ++end;
        Vector3 low = spots[first].position, high = low;
        for (size_t i = first; i < end; ++i) {
            low = glm::min(low, spots[i].position);
            high = glm::max(high, spots[i].position);
        }
        // A slow machine has no time for six more pictures where the sky will do.
        AddBox(spots[(first + end) / 2].position + kUp * kProbeHeight, low - kMargin, high + kMargin,
               isEnclosed || !Quality::Current().isPlain);
    }
}

// Its inner box is only an upright line, so that no two of them meet and the blend never jumps.
void PlaceLighting::AddBox(const Vector3& eye, const Vector3& low, const Vector3& high,
                           bool seesSurroundings) {
    const Ref<Node> node = Node::Make("Reflection box", GetNode());
    node->SetPosition(eye);
    node->SetLocalScale(high - low);
    const Ref<ReflectionCubemap> box = node->Add<ReflectionCubemap>();
    box->InfluenceOffset = (low + high) * 0.5f - eye;
    box->FullInfluenceSize = {0, (high.y - low.y) * 0.8f, 0};
    box->UpdateInfluence();
    if (!seesSurroundings) return;
    const Ref<ReflectionProbe> probe = node->Add<ReflectionProbe>();
    probe->m_hiddenLayers = kMovingLayers;
    probe->m_far = Quality::Current().isPlain ? 60 : 600;
}

}  // namespace torvex::game
