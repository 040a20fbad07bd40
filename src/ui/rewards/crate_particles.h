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
    enum class Kind : uint8_t { Burst, Confetti };
    void Play(Kind kind) const;
    const Ref<ParticleSystem>& GetParticles(Size size, Kind kind) const;

    Ref<ParticleSystem> m_burstEffectSmall, m_burstEffectMedium, m_burstEffectLarge;
    Ref<ParticleSystem> m_confettiEffectSmall, m_confettiEffectMedium, m_confettiEffectLarge;
};

}  // namespace torvex::game
