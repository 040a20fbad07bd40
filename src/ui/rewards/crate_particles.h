// Stripes burst from behind a revealed reward, and confetti flies, both in its colour. Rarer prizes get more.
#pragma once

#include "engine/render/particles.h"
#include "game/data/reward_item_data.h"

namespace torvex::game {

class CrateAnimParticles : public Component {
    REGISTERED(CrateAnimParticles)
public:
    enum class Size : uint8_t { Small, Medium, Large };
    struct Look {
        Colour colour;
        Size size = Size::Small;
    };
    // The tier is a car's, or the rarity of a resource or augment; -1 for anything else.
    static Look LookOf(RewardType type, int32_t tier);

    Shared<RewardItemData> RewardData;  // none plays nothing
    int32_t RewardTier = -1;

    // ---- animation events
    void PlayBurstEffect();
    void PlayConfettiEffect();
    void StopAndClearAllParticles();

private:
    void Play(const std::vector<Ref<ParticleSystem>>& bySize);

    std::vector<Ref<ParticleSystem>> m_burstEffects, m_confettiEffects;  // small, medium and large
};

}  // namespace torvex::game
