/*
 * Turns WAV and Ogg Vorbis bytes into sounds. A WAV is walked chunk by chunk and its samples are
 * copied out at once. Of an Ogg file only length, rate and comments are read; the packed bytes are
 * kept and shared with each SoundUnpacker, which decodes them in pieces on demand.
 */
#include "engine/audio/sound.h"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <cstdio>
#include <cstring>

#include "core/files.h"

namespace torvex {
namespace {

// Copies the value out, because a chunk may lie at an address that isn't aligned for T.
template <class T>
T Read(std::string_view bytes, size_t at) {
    if (at + sizeof(T) > bytes.size()) throw ContentError("the sound ends too early");
    T value;
    std::memcpy(&value, bytes.data() + at, sizeof(T));
    return value;
}

// "BAR=1.875" and "PART=Start1 30", with seconds.
void ReadParts(Sound& sound, const vorbis_comment& comments) {
    for (int i = 0; i < comments.comments; ++i) {
        const std::string_view line(comments.user_comments[i],
                                    static_cast<size_t>(comments.comment_lengths[i]));
        // Without a '=' the find gives npos, and adding 1 wraps it to 0, so the value is then the
        // whole line.
        const std::string value(line.substr(std::min(line.find('=') + 1, line.size())));
        if (line.starts_with("BAR=")) sound.barSeconds = std::strtof(value.c_str(), nullptr);
        if (const size_t space = value.find(' '); line.starts_with("PART=") && space != value.npos)
            sound.parts.push_back({value.substr(0, space), std::strtof(value.c_str() + space, nullptr)});
    }
}

}  // namespace

DESCRIBE(Sound, Record) {}

Shared<Sound> Sound::FromFile(const std::string& path) {
    // A file that can't be read counts as empty, which both readers refuse with a ContentError.
    std::string bytes = ReadFile(path).value_or("");
    return path.ends_with(".ogg") ? FromOgg(std::move(bytes)) : FromWav(bytes);
}

Shared<Sound> Sound::FromWav(std::string_view bytes) {
    if (!bytes.starts_with("RIFF") || bytes.substr(std::min<size_t>(8, bytes.size()), 4) != "WAVE")
        throw ContentError("this is no WAV file");
    const auto sound = Make<Sound>();
    for (size_t at = 12; at + 8 <= bytes.size();) {
        const std::string_view kind = bytes.substr(at, 4);
        const size_t length = Read<uint32_t>(bytes, at + 4);
        at += 8;
        // Here at is no larger than the size, so the subtraction can't wrap.
        if (length > bytes.size() - at) throw ContentError("the sound ends too early");
        if (kind == "fmt ") {
            sound->channels = Read<uint16_t>(bytes, at + 2);
            sound->rate = Read<int32_t>(bytes, at + 4);
            // Format 1 is plain PCM; compressed or float samples are refused.
            const bool isKnown = Read<uint16_t>(bytes, at) == 1 && Read<uint16_t>(bytes, at + 14) == 16;
            if (!isKnown || sound->channels < 1 || sound->channels > 2 || sound->rate <= 0)
                throw ContentError("one or two channels of 16 bits are expected");
        } else if (kind == "data") {
            sound->samples.resize(length / sizeof(int16_t));
            std::memcpy(sound->samples.data(), bytes.data() + at, sound->samples.size() * sizeof(int16_t));
        } else if (kind == "smpl") {
            // Only whether the chunk lists a loop counts. Its bounds aren't read, so the whole
            // sound repeats.
            sound->isLoop = Read<uint32_t>(bytes, at + 28) > 0;
        }
        // Chunks are padded to an even length: one of 5 bytes takes up 6.
        at += length + length % 2;
    }
    // Checked after the loop, so the order of the chunks doesn't matter. A rate of 0 means that no
    // format came.
    if (sound->rate == 0 || sound->samples.empty()) throw ContentError("the file holds no sound");
    sound->frames = sound->samples.size() / static_cast<size_t>(sound->channels);
    return sound;
}

float Sound::StartOf(std::string_view part) const {
    const auto found = std::ranges::find(parts, part, &Part::name);
    return found == parts.end() ? 0 : found->start;
}

struct SoundUnpacker::File {
    std::shared_ptr<const std::string> bytes;
    OggVorbis_File ogg;
};

Shared<Sound> Sound::FromOgg(std::string bytes) {
    const auto sound = Make<Sound>();
    sound->packed = std::make_shared<const std::string>(std::move(bytes));
    const SoundUnpacker unpacker(sound->packed);
    const vorbis_info& info = *ov_info(&unpacker.m_file->ogg, -1);
    const ogg_int64_t frames = ov_pcm_total(&unpacker.m_file->ogg, -1);
    // The library reports a length it can't tell as a negative number.
    if (info.channels > 2 || frames <= 0)
        throw ContentError("the file holds no sound of one or two channels");
    sound->channels = info.channels;
    sound->rate = static_cast<int>(info.rate);
    sound->frames = static_cast<size_t>(frames);
    sound->isLoop = true;
    ReadParts(*sound, *ov_comment(&unpacker.m_file->ogg, -1));
    return sound;
}

SoundUnpacker::SoundUnpacker(std::shared_ptr<const std::string> packed, size_t from)
    : m_file(std::make_unique<File>(File{std::move(packed), {}})) {
    const std::string& bytes = *m_file->bytes;
    FILE* const reader =
        bytes.empty() ? nullptr : fmemopen(const_cast<char*>(bytes.data()), bytes.size(), "r");
    // On success the library owns the reader and ov_clear closes it. After a failure it is still
    // ours, and the destructor won't run, so it is closed below.
    if (reader && ov_open(reader, &m_file->ogg, nullptr, 0) == 0) {
        if (from > 0) ov_pcm_seek(&m_file->ogg, static_cast<ogg_int64_t>(from));
        return;
    }
    if (reader) std::fclose(reader);
    throw ContentError("this is no Ogg Vorbis file");
}

SoundUnpacker::~SoundUnpacker() { ov_clear(&m_file->ogg); }

// ov_read may give less than asked for, so this loops until the piece is full. At the end of the
// file it gives 0, and decoding goes on from the start. After three failures in a row the rest
// keeps its zeros, which are silence; without that limit a file that yields nothing would loop for
// ever.
std::vector<int16_t> SoundUnpacker::Next(size_t frames) {
    OggVorbis_File& ogg = m_file->ogg;
    std::vector<int16_t> samples(frames * static_cast<size_t>(ov_info(&ogg, -1)->channels));
    char* const bytes = reinterpret_cast<char*>(samples.data());
    const size_t size = samples.size() * sizeof(int16_t);
    int failures = 0;  // in a row; the end of the file is one
    for (size_t filled = 0; filled < size && failures < 3;) {
        const long count = ov_read(&ogg, bytes + filled, static_cast<int>(size - filled), 0, 2, 1, nullptr);
        if (count == 0) ov_pcm_seek(&ogg, 0);
        filled += static_cast<size_t>(std::max(count, 0L));
        failures = count > 0 ? 0 : failures + 1;
    }
    return samples;
}

}  // namespace torvex
