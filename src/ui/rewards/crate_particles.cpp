/*
 * Turns a reward's type and tier into a colour and a size, then tints and restarts the particle
 * effect that fits. Both play methods hand their kind to Play, which reads RewardData and
 * RewardTier at that moment, so these must be set before the animation events fire. An effect that
 * is not assigned is skipped.
 */
#include "ui/rewards/crate_particles.h"

#include "engine/app/display.h"
#include "ui/kit/palette.h"

namespace torvex::game {

DESCRIBE(CrateAnimParticles, Component) {
    FIELDS(m_burstEffectSmall, m_burstEffectMedium, m_burstEffectLarge, m_confettiEffectSmall,
           m_confettiEffectMedium, m_confettiEffectLarge);
    OPERATIONS(PlayBurstEffect, PlayConfettiEffect, StopAndClearAllParticles);
}

// Resources, cars and augments take both colour and size from the tier: 2 gives Small, 4 gives
// Medium and 5 gives Large. Other types ignore the tier and keep the default Small.
CrateAnimParticles::Look CrateAnimParticles::LookOf(RewardType type, int32_t tier) {
    using Key = Palette::Key;
    constexpr Colour kUnknown{0, 0, 1, 1};
    const auto look = [](Key key) { return Look{Palette::GetColour(key)}; };
    switch (type) {
        case RewardType::Cash: return look(Key::Cash);
        case RewardType::Gold: return look(Key::Gold);
        case RewardType::XP: return look(Key::XP);
        case RewardType::FusionCredits: return look(Key::FusionCredits);
        case RewardType::GoldKeys: return look(Key::GoldKey);
        case RewardType::SilverKeys: return look(Key::SilverKey);
        case RewardType::BronzeKeys: return look(Key::BronzeKey);
        case RewardType::ResourceKeys: return look(Key::ResourceKey);
        case RewardType::FusionKeys: return look(Key::FusionKey);
        case RewardType::Customisation: return look(Key::Customisation);
        case RewardType::CustomisationCredits: return look(Key::CustomisationCredits);
        case RewardType::Resource:
        case RewardType::Car:
        case RewardType::Augment:
            // The default tier of -1 ends here too, before it could be turned into a palette key.
            if (tier < 1 || tier > 5) return {kUnknown};
            return {Palette::GetColour(Palette::TierToMainTierKey(tier)), tier < 3   ? Size::Small
                                                                          : tier < 5 ? Size::Medium
                                                                                     : Size::Large};
        default: return {kUnknown};
    }
}

void CrateAnimParticles::PlayBurstEffect() { Play(Kind::Burst); }
void CrateAnimParticles::PlayConfettiEffect() { Play(Kind::Confetti); }

const Ref<ParticleSystem>& CrateAnimParticles::GetParticles(Size size, Kind kind) const {
    const bool isBurst = kind == Kind::Burst;
    switch (size) {
        case Size::Medium: return isBurst ? m_burstEffectMedium : m_confettiEffectMedium;
        case Size::Large: return isBurst ? m_burstEffectLarge : m_confettiEffectLarge;
        default: return isBurst ? m_burstEffectSmall : m_confettiEffectSmall;
    }
}

void CrateAnimParticles::Play(Kind kind) const {
    if (!RewardData || Display::ReducesMotion()) return;
    const Look look = LookOf(RewardData->m_type, RewardTier);
    const Ref<ParticleSystem>& effect = GetParticles(look.size, kind);
    if (!effect) return;
    // Systems nested under the effect take the colour as well. Their own alpha is kept, so a faint
    // layer stays faint.
    for (const Ref<ParticleSystem>& system : effect->GetNode()->FindAllInChildren<ParticleSystem>())
        system->m_startColour = look.colour.WithAlpha(system->m_startColour.a);
    // Clearing first removes particles of an earlier play, which would still have the old colour.
    effect->Stop(ParticleSystem::StopBehaviour::StopEmittingAndClear);
    effect->Play();
}

// Walks the node's children instead of the six fields, so it needs no change when an effect is
// added below this node.
void CrateAnimParticles::StopAndClearAllParticles() {
    for (const Ref<ParticleSystem>& system : GetNode()->FindAllInChildren<ParticleSystem>())
        system->Stop(ParticleSystem::StopBehaviour::StopEmittingAndClear);
}

}  // namespace torvex::game
