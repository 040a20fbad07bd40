// A sheet of corners in rows and columns that spends triangles only where it bends or changes colour.
#pragma once

#include <functional>

#include "generator/forms/mesh.h"

namespace torvex::generator {

struct Grid {
    int columns, rows;             // corners; one more than a multiple of the tile
    int tile;                      // cells on a side of the largest triangles: 1, 2, 4, …
    std::vector<Vertex> vertices;  // row by row

    // What a corner may be off when its neighbours are drawn without it: colour, and metres of height.
    float colourTolerance, heightTolerance;

    // The number of corners that take at least so many cells.
    static int CornersFor(float cells, int tile) {
        return std::max(int(std::ceil(cells / float(tile))), 1) * tile + 1;
    }
};

// Without gaps. Triangles that aren't wanted by one of their corners are left out.
void AddGrid(Mesh& mesh, const std::string& slot, const Grid& grid,
             const std::function<bool(const Vertex&)>& isWanted = {});

}  // namespace torvex::generator
