// Pictures of the game: as files in the picture folder, as bytes, and in the device's photo gallery.
#pragma once

#include "engine/object/routine.h"
#include "engine/render/texture.h"

namespace torvex::game {

class Screenshots {
public:
    // A PNG file in the picture folder, with superSize pixels along each side for one of the window's. It is halved
    // once when it has more bytes than allowed; 0 allows any. When it failed, there is no file of that name.
    static void TakeScreenshot(const std::string& fileName, int64_t maxFileSize,
                               std::function<void()> completion, int superSize = 1);
    // The same as bytes; none when it failed.
    static void TakeScreenshotBytes(std::function<void(const std::string& png)> completion,
                                    int64_t maxLength = 0);
    // Under the next free number, and also among the device's photos.
    static void SaveScreenshotToPhotoAlbum(const std::string& name, int64_t maxFileSize,
                                           std::function<void()> completion);
    static std::string CreateNumberedFilenameInPhotoStorage(const std::string& name);
    static int64_t RestrictImageFileSize(const std::string& path, int64_t maxSize);  // its size afterwards
    static Shared<Texture> DownsampleImage(const Texture& image);                    // half as wide and high

private:
    static Routine TakeScreenshotRoutine(std::string fileName, int64_t maxFileSize,
                                         std::function<void()> completion, int superSize);
    static Routine TakeScreenshotBytesRoutine(std::function<void(const std::string&)> completion,
                                              int64_t maxLength);
};

}  // namespace torvex::game
