/*
 * Mixes sounds into a wave and packs it as WAV or Ogg Vorbis. Samples may have any height while
 * they are mixed: ToWav and ToOgg measure the finished wave with GainFor and round its peaks with
 * Bend, so the level is settled at the end. isLoop must be set before the first Add, as it decides
 * whether a tail wraps round or is cut. Filter stands apart and shapes single samples as they are
 * made.
 */
#include "generator/sounds/wave.h"

#include <vorbis/vorbisenc.h>

#include <cstring>

namespace torvex::generator {
namespace {

// In a loop of 100 samples, a sound added at 90 has its sample 15 at place 5; one longer than the
// loop goes round several times. Otherwise the rest is dropped.
void AddInto(Samples& into, const Samples& sound, size_t at, float volume, bool isLoop) {
    for (size_t i = 0; i < sound.size(); ++i) {
        if (at + i >= into.size() && !isLoop) return;
        into[(at + i) % into.size()] += sound[i] * volume;
    }
}

// Root of the mean square in the loudest twentieth of a second: about as long as the shortest signal.
float Loudest(const Samples& samples) {
    const size_t part = std::min(samples.size(), SamplesIn(0.05f));
    // A running sum: the newest square goes in and the one 1600 samples older comes out, so one
    // pass does. Doubles keep the rounding of so many steps small.
    double sum = 0, most = 0;
    for (size_t i = 0; i < samples.size(); ++i) {
        sum += double(samples[i]) * samples[i];
        if (i >= part) sum -= double(samples[i - part]) * samples[i - part];
        most = std::max(most, sum);
    }
    return float(std::sqrt(most / double(std::max<size_t>(part, 1))));
}

// The louder side sets one gain for both, which keeps the balance. The tiny minimum avoids a
// division by zero in silence.
float GainFor(const Wave& wave, float loudness) {
    return loudness / std::max({Loudest(wave.left), Loudest(wave.right), 1e-6f});
}
// Almost straight for quiet samples; 1 becomes 0.80, and nothing gets beyond 0.946, so 16 bits
// can't overflow.
float Bend(float x) { return x / std::pow(1 + x * x * x * x, 0.25f) * 0.946f; }

// Lowest byte first, as WAV wants it.
void Put(std::string& bytes, uint32_t value, int count = 4) {
    for (int i = 0; i < count; ++i) bytes.push_back(char(value >> (8 * i)));
}

}  // namespace

void Wave::Add(const Samples& sound, float at, float volume, float pan) {
    // The squares of both sides add up to 1, so a sound is equally strong wherever it stands: 0.71
    // on each side in the middle, all on the left at -1. One channel ignores the pan.
    AddInto(left, sound, SamplesIn(at), volume * (right.empty() ? 1 : std::sqrt(0.5f - pan / 2)), isLoop);
    if (!right.empty()) AddInto(right, sound, SamplesIn(at), volume * std::sqrt(0.5f + pan / 2), isLoop);
}

std::string Wave::ToWav(float loudness) const {
    const uint32_t channels = right.empty() ? 1 : 2, frames = uint32_t(left.size());
    const float gain = GainFor(*this, loudness);
    const auto bend = [&](float x) { return int16_t(std::lround(Bend(x * gain) * 32767)); };

    std::string data;
    data.reserve(frames * channels * 2);
    for (size_t i = 0; i < frames; ++i) {
        Put(data, uint16_t(bend(left[i])), 2);
        if (!right.empty()) Put(data, uint16_t(bend(right[i])), 2);
    }
    std::string mark;
    if (isLoop) {
        mark = "smpl";
        Put(mark, 60);
        // Nine fields and one loop of six make the 60 bytes announced above. In order they hold,
        // among others, the 31250 nanoseconds of a sample, the middle C and the count of loops.
        for (const uint32_t value : {0u, 0u, 1000000000u / kRate, 60u, 0u, 0u, 0u, 1u, 0u}) Put(mark, value);
        // From the first frame to the last, which is included; the final 0 means without end.
        for (const uint32_t value : {0u, 0u, 0u, frames - 1, 0u, 0u}) Put(mark, value);
    }

    std::string wav = "RIFF";
    // The size leaves out the first 8 bytes: "WAVE", the format with its head, the head of the
    // data, then data and mark.
    Put(wav, uint32_t(4 + 24 + 8 + data.size() + mark.size()));
    wav += "WAVEfmt ";
    Put(wav, 16), Put(wav, 1, 2), Put(wav, channels, 2), Put(wav, kRate), Put(wav, kRate * channels * 2);
    Put(wav, channels * 2, 2), Put(wav, 16, 2);
    wav += "data";
    Put(wav, uint32_t(data.size()));
    return wav + data + mark;
}

std::string Wave::ToOgg(float loudness, const std::vector<std::string>& comments) const {
    constexpr float kQuality = 0.4f;
    constexpr size_t kPiece = 4096;
    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state coder;
    vorbis_block block;
    ogg_stream_state stream;
    vorbis_info_init(&info);
    vorbis_encode_init_vbr(&info, right.empty() ? 1 : 2, kRate, kQuality);
    vorbis_comment_init(&comment);
    for (const std::string& line : comments) vorbis_comment_add(&comment, line.c_str());
    vorbis_analysis_init(&coder, &info);
    vorbis_block_init(&coder, &block);
    ogg_stream_init(&stream, 1);

    std::string ogg;
    const auto takePages = [&](int (*take)(ogg_stream_state*, ogg_page*)) {
        for (ogg_page page; take(&stream, &page);) {
            ogg.append(reinterpret_cast<char*>(page.header), size_t(page.header_len));
            ogg.append(reinterpret_cast<char*>(page.body), size_t(page.body_len));
        }
    };
    ogg_packet heads[3];
    vorbis_analysis_headerout(&coder, &comment, &heads[0], &heads[1], &heads[2]);
    for (ogg_packet& head : heads) ogg_stream_packetin(&stream, &head);
    // Flushed, so that the sound starts on a page of its own after the heads, as Ogg Vorbis
    // demands.
    takePages(ogg_stream_flush);

    // A piece of no samples ends the sound.
    const float gain = GainFor(*this, loudness);
    for (size_t at = 0, count = kPiece; count > 0; at += count) {
        count = std::min(kPiece, left.size() - at);
        float** const channels = vorbis_analysis_buffer(&coder, int(kPiece));
        for (size_t i = 0; i < count; ++i) {
            channels[0][i] = Bend(left[at + i] * gain);
            if (!right.empty()) channels[1][i] = Bend(right[at + i] * gain);
        }
        vorbis_analysis_wrote(&coder, int(count));
        // The coder collects samples until a block is full, so one piece can yield several blocks
        // or none.
        while (vorbis_analysis_blockout(&coder, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            for (ogg_packet packet; vorbis_bitrate_flushpacket(&coder, &packet);)
                ogg_stream_packetin(&stream, &packet);
        }
        // Full pages while sound is coming in; at the end also the last one that isn't full.
        takePages(count > 0 ? ogg_stream_pageout : ogg_stream_flush);
    }

    // In reverse order of their making, as the coder refers to info until it is cleared.
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&coder);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return ogg;
}

Wave OneShot(Samples samples) {
    // No sound begins or ends with a click.
    const size_t fade = std::min(samples.size() / 2, SamplesIn(0.01f));
    // The last sample becomes zero; the attack stays as it is.
    for (size_t i = 0; i < fade; ++i) samples[samples.size() - 1 - i] *= float(i) / float(fade);
    return {std::move(samples), {}, false};
}

Wave LoopOf(const Samples& samples, float fade) {
    // Three seconds with a fade of 0.4 give a loop of 2.6. The sound must last at least twice the
    // fade, as the start has to hold all of it.
    const size_t over = SamplesIn(fade), length = samples.size() - over;
    Wave wave{Samples(samples.begin(), samples.begin() + ptrdiff_t(length)), {}, true};
    for (size_t i = 0; i < over; ++i) {
        const float t = float(i) / float(over) * kPi / 2;
        // The first sample is the one that followed the loop's last, so the join can't be heard.
        // Sine and cosine keep the strength of noise even, where straight lines would dip.
        wave.left[i] = samples[i] * std::sin(t) + samples[length + i] * std::cos(t);
    }
    return wave;
}

void Filter::Run(float in, float frequency, float sharpness) {
    // The limit keeps the tangent from shooting up near half the sample rate. At its own
    // frequency, band is as many times louder as the sharpness says.
    const float g = std::tan(kPi * std::min(frequency, kRate * 0.45f) / kRate), k = 1 / sharpness;
    band = (m_one + g * (in - m_two)) / (1 + g * (g + k));
    low = m_two + g * band;
    high = in - k * band - low;
    // The memory moves on last, since the three results need its old values.
    m_one = 2 * band - m_one;
    m_two = 2 * low - m_two;
}

}  // namespace torvex::generator
