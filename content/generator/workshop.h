// Makes files from descriptions: all cores at once, and only what changed. Each job keeps a note of what it was made
// from and what it wrote; files of jobs that are gone are removed.
#pragma once

#include "core/mesh_data.h"

namespace torvex::generator {

class Output {
public:
    explicit Output(std::string folder) : m_folder(std::move(folder)) {}

    // A name such as "meshes/Halden_Coupe_Hull.mesh". The same bytes as before leave the file alone.
    void Write(const std::string& name, std::string_view bytes);
    void WriteMesh(const std::string& name, const MeshData& mesh);
    // A line for whoever runs the build.
    void Say(const std::string& line) { m_said += line + "\n"; }

    const std::vector<std::string>& Files() const { return m_files; }
    const std::string& Said() const { return m_said; }

private:
    std::string m_folder, m_said;
    std::vector<std::string> m_files;
};

struct Job {
    std::string name;
    std::vector<std::string> descriptions;  // files it reads
    std::function<void(Output&)> make;
    std::string facts = "";  // whatever else it was told
    // Source files of the code that does it. Without any, each change of the whole generator makes it again.
    std::vector<std::string> code = {};
};

// False when a job failed; the reasons go to the console. All others are done nevertheless, or only those whose
// names hold a word.
bool DoJobs(const std::vector<Job>& jobs, const std::string& folder, const std::string& only = "");

}  // namespace torvex::generator
