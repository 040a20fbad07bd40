// Changes how the library calls OpenGL, where drivers would do worse. Before its engine is made.
#pragma once

namespace torvex::gpu {

// For a driver that draws without a graphics card. It fills no pixel before it has worked on all vertices of a view, and
// has nothing to do for its other threads meanwhile. From now on they begin after every 16,000 triangles.
void FillPixelsEarly();

// For all drivers of Mesa. When a buffer of uniforms is deleted that a shader has read, they also forget which buffer
// is to be written next. The library relies on that one, so what it wrote was lost, and for a frame things stood
// elsewhere.
void KeepBufferToWrite();

}  // namespace torvex::gpu
