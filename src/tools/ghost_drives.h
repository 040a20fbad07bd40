// Records somebody of middling skill on every track of the ghost events and milestones, in slow, middle and fast cars of
// the tier. The backend offers these drives until players have recorded some. Run it after a change of tracks or events:
// ./play --headless --scene GhostDrives --into content/ghosts
#pragma once

#include <set>

#include "game/cars/car_controller.h"
#include "tools/thumb.h"

namespace torvex::game {

class GhostDrives : public Component {
    REGISTERED(GhostDrives)
public:
    void OnStart() override;

private:
    struct Entry {
        Shared<CarData> model;
        std::array<uint8_t, 6> levels{};  // by CarUpgradeType
    };
    // "Tier1_1_CliffBeach" in tier 1
    using Course = std::pair<std::string, int32_t>;
    static std::set<Course> CoursesOfEvents();
    static std::vector<Entry> EntriesOf(int32_t tier);
    Routine DriveAll(std::string folder);
    Routine Drive(Course course, std::string folder);
    Routine Drive(Course course, std::vector<Entry> entries, Thumb hands, std::string folder);

    std::vector<size_t> m_left;  // entries of this course without a recording
    bool m_isMissingDrives = false;
};

}  // namespace torvex::game
