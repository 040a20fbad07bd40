/*
 * Puts functions of our own in front of two OpenGL calls by exchanging the pointers that libepoxy
 * keeps for them. Call finds such a pointer by name and puts the original back while that runs.
 * The two public functions at the end install the replacements, and do nothing when a symbol they
 * need isn't found.
 */
#include "engine/render/filament/driver_calls.h"

#include <dlfcn.h>

#include <algorithm>
#include <utility>

namespace torvex::gpu {
namespace {

// The library calls OpenGL through libepoxy, which has a variable for each function. At its first call the function
// looks itself up and replaces that.
template <class... Arguments>
class Call {
public:
    using Function = void(Arguments...);

    explicit Call(const char* name) : m_entry(static_cast<Function**>(dlsym(RTLD_DEFAULT, name))) {}
    bool Exists() const { return m_entry != nullptr; }
    void Replace(Function* ours) {
        // Only the first replacement counts. A second one would store our own function as the
        // original, which would then call itself without end.
        if (!m_ours) m_original = std::exchange(*m_entry, m_ours = ours);
    }
    // The original, when it was replaced.
    void operator()(Arguments... arguments) {
        if (!m_ours) return (*m_entry)(arguments...);
        *m_entry = m_original;
        // During its first call the original may write the address it looked up into the entry.
        // Reading the entry back afterwards keeps that address for the next call.
        m_original(arguments...);
        m_original = std::exchange(*m_entry, m_ours);
    }

private:
    Function** m_entry;
    Function *m_original = nullptr, *m_ours = nullptr;
};

Call<unsigned, unsigned, unsigned, int, unsigned, const void*> g_draw("epoxy_glDrawRangeElements");
Call<> g_flush("epoxy_glFlush");
Call<int, const unsigned*> g_deleteBuffers("epoxy_glDeleteBuffers");
Call<unsigned, unsigned> g_bindBuffer("epoxy_glBindBuffer");
Call<unsigned, int*> g_getInteger("epoxy_glGetIntegerv");

int g_indices = 0;  // since the last flush

void DrawAndFlush(unsigned mode, unsigned lowest, unsigned highest, int count, unsigned type,
                  const void* indices) {
    constexpr int kIndices = 3 * 16'000;
    const bool coversView = count == 3;  // such as the scene below the UI
    g_draw(mode, lowest, highest, count, type, indices);
    g_indices += count;
    if (g_indices < kIndices && !coversView) return;
    g_indices = 0;
    g_flush();
}

void DeleteAndBindAgain(int count, const unsigned* buffers) {
    constexpr unsigned kUniformBuffer = 0x8A11, kBoundUniformBuffer = 0x8A28;
    int bound = 0;
    // This has to be asked before the deletion, after which the driver may have forgotten it.
    g_getInteger(kBoundUniformBuffer, &bound);
    g_deleteBuffers(count, buffers);
    const auto toWrite = static_cast<unsigned>(bound);
    // With 7 bound, deleting 5 and 9 binds 7 again, but deleting 5 and 7 doesn't, since 7 no
    // longer exists.
    if (toWrite != 0 && std::find(buffers, buffers + count, toWrite) == buffers + count)
        g_bindBuffer(kUniformBuffer, toWrite);
}

}  // namespace

void FillPixelsEarly() {
    if (g_draw.Exists() && g_flush.Exists()) g_draw.Replace(DrawAndFlush);
}

void KeepBufferToWrite() {
    if (g_deleteBuffers.Exists() && g_bindBuffer.Exists() && g_getInteger.Exists())
        g_deleteBuffers.Replace(DeleteAndBindAgain);
}

}  // namespace torvex::gpu
