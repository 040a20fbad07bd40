// Draws the scene into the window, frame by frame. A headless run has no renderer; cameras, meshes and materials
// then work as ever, and nothing is drawn.
#pragma once

#include "engine/object/routine.h"

namespace torvex {

class Renderer {
public:
    // Into the open window. False when the graphics card is too old: the program then has to start anew, and will draw
    // without it.
    static bool Start();
    static void Stop();  // after the last frame
    static bool IsRunning();
    // False where nobody will ever see a frame: what only serves the eye then rests. Tests look at it without a renderer.
    static inline bool isExpected = true;
    // Frames go on without rendering while this is off, as fast as the machine can.
    static void SetDrawing(bool isDrawing);
    // Somebody waits for a photo of the window. It has all pixels.
    static bool IsPhotographed();
    // Ends when the window has shown a frame that began after the call, with all of its UI: the driver may compile shaders
    // for seconds, and the game goes on meanwhile. With the scene, that frame also draws what the UI hides, and a player
    // who has left the window gets a minute to come back. Ends at once where time is simulated or nothing is drawn.
    static Routine FrameShown(bool hasScene = false);

    // No graphics hardware: a program draws, and slowly.
    static bool IsSoftware();
    // --quality was given, or it's a picture at its best. Pictures of screens are drawn as the machine plays them.
    static bool HasFixedQuality();

    // Of all frames since the last call.
    struct Stats {
        int frames = 0;
        double milliseconds = 0;             // from one frame to the next, on average
        double ourMilliseconds = 0;          // of that, what the game's own thread spent on drawing
        std::map<std::string, int> cameras;  // how often each has drawn, by the name of its node
        // What the main camera has in view now.
        size_t draws = 0, triangles = 0;
        // What the graphics library holds for the game now.
        size_t meshes = 0, materials = 0, textures = 0;
    };
    static Stats TakeStats();
};

}  // namespace torvex
