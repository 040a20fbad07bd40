/*
 * Captures the window, turns the pixels into an opaque PNG, and delivers it as a file or as bytes.
 * The public calls start routines on the VantorCore instance, which therefore has to exist, and
 * the result comes later through the completion. The routines wait for the capture frame by frame
 * and, when no renderer runs, open a window of their own for that time. The photo album builds on
 * the file version: it picks a numbered name, and its completion checks the file before passing it
 * to the gallery.
 */
#include "platform/device/screenshots.h"

#include <filesystem>

#include "core/files.h"
#include "core/list.h"
#include "core/number_text.h"
#include "engine/app/display.h"
#include "engine/app/window.h"
#include "engine/render/capture.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "engine/render/texture_tools.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

// Five attempts of five seconds each mean that a capture that never answers is given up after
// about 25 seconds.
constexpr int kAttempts = 5;
constexpr double kPatience = 5;  // seconds of each attempt

// Draws for a run without a window, for as long as it lives.
class HiddenWindow {
public:
    // Does nothing when a renderer already runs. Otherwise it opens a window of the display's size
    // and puts back the quality level that was read before the renderer started.
    HiddenWindow() {
        if (Renderer::IsRunning()) return;
        const Vector2 size = Display::Size();
        const int quality = Quality::Level();
        try {
            Window::Open("Screenshot", ToInt32(size.x), ToInt32(size.y));
            Renderer::Start();
            Quality::SetLevel(quality);
            // Set last, so the destructor only stops what was started completely. After an
            // exception the window is closed right here, and the caller goes on to a capture that
            // may fail.
            m_isOpen = true;
        } catch (const std::exception& error) {
            VantorCore::LogWarning(std::string("VantorCore: no picture can be drawn here: ") + error.what());
            Window::Close();
        }
    }
    HiddenWindow(const HiddenWindow&) = delete;
    ~HiddenWindow() {
        if (!m_isOpen) return;
        Renderer::Stop();
        Window::Close();
    }
    // A window that was just opened gets three frames before its picture is taken; one that was
    // already there needs none.
    int SettlingFrames() const { return m_isOpen ? 3 : 0; }

private:
    bool m_isOpen = false;
};

// A file that is missing or can't be measured counts as 0 bytes, which callers treat as no
// picture.
int64_t SizeOf(const std::string& path) {
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    return error ? 0 : static_cast<int64_t>(size);
}

// What a window shows is never seen through.
std::string ToOpaquePng(Pixels picture) {
    // The pixels lie as four bytes each, red, green, blue and alpha, so the alpha values are at 3,
    // 7, 11 and so on.
    for (size_t i = 3; i < picture.rgba.size(); i += 4) picture.rgba[i] = 255;
    return ToPng(picture);
}

// Ends either with the answer or when the time is up, and doesn't tell which. Callers must ask
// IsReady before they use Get.
Routine WaitFor(Answer<std::optional<Pixels>> picture, double seconds) {
    const double end = Clock::RealTime() + seconds;
    while (!picture.IsReady() && Clock::RealTime() < end) co_await NextFrame();
}

}  // namespace

void Screenshots::TakeScreenshot(const std::string& fileName, int64_t maxFileSize,
                                 std::function<void()> completion, int superSize) {
    VantorCore::Log("VantorCore.TakeScreenshot");
    // The routine takes its arguments by value because it outlives this call, and the caller's
    // strings may be gone by its next frame.
    VantorCore::Get()->Start(TakeScreenshotRoutine(fileName, maxFileSize, std::move(completion), superSize));
}

// Callers look for the file to learn whether it worked, so an older one is removed first.
Routine Screenshots::TakeScreenshotRoutine(std::string fileName, int64_t maxFileSize,
                                           std::function<void()> completion, int superSize) {
    const std::string path = VantorCore::GetPictureStorageDirectory() + "/" + fileName;
    std::error_code error;
    std::filesystem::remove(path, error);

    // Lives in the routine until its end, so a window opened for this is still there during the
    // completion.
    const HiddenWindow window;
    for (int i = 0; i < window.SettlingFrames(); ++i) co_await NextFrame();
    bool isTaken = false;
    for (int attempt = 0; attempt < kAttempts && !isTaken; ++attempt) {
        // Each attempt asks for a new capture; an answer to an earlier one that comes late is not
        // used.
        const Answer<std::optional<Pixels>> picture = CaptureWindow(superSize);
        co_await WaitFor(picture, kPatience);
        // The order matters: first that there is an answer, then that it holds a picture, and only
        // then the encoding and writing. A failed write also leads to another attempt.
        isTaken = picture.IsReady() && picture.Get() && ReplaceFile(path, ToOpaquePng(*picture.Get()));
    }
    if (isTaken) {
        VantorCore::Log("VantorCore.TakeScreenshot: Screenshot taken " + path);
        if (maxFileSize > 0) {
            VantorCore::Log(
                Format("VantorCore.TakeScreenshot: Resizing ... maxImageSize = {0} {1}", maxFileSize, path));
            RestrictImageFileSize(path, maxFileSize);
        }
        VantorCore::Log("*** About to do screenshot callback ***");
    } else {
        VantorCore::LogError(
            Format("VantorCore.TakeScreenshot: Failed to take screenshot after {0} attempts.", kAttempts));
    }
    // Called after success and failure alike and without a result, which is why the file itself
    // has to be the sign.
    if (completion) completion();
}

void Screenshots::TakeScreenshotBytes(std::function<void(const std::string&)> completion, int64_t maxLength) {
    VantorCore::Log("VantorCore.TakeScreenshotBytes");
    VantorCore::Get()->Start(TakeScreenshotBytesRoutine(std::move(completion), maxLength));
}

Routine Screenshots::TakeScreenshotBytesRoutine(std::function<void(const std::string&)> completion,
                                                int64_t maxLength) {
    const HiddenWindow window;
    for (int i = 0; i < window.SettlingFrames(); ++i) co_await NextFrame();
    VantorCore::Log("VantorCore.TakeScreenshotBytes reading screen pixels...");
    const Answer<std::optional<Pixels>> picture = CaptureWindow();
    co_await WaitFor(picture, kPatience);

    std::string bytes;
    if (picture.IsReady() && picture.Get()) {
        VantorCore::Log("VantorCore.TakeScreenshotBytes encoding to PNG...");
        bytes = ToOpaquePng(*picture.Get());
        VantorCore::Log("VantorCore.TakeScreenshotBytes checking max size...");
        // A limit of 0 or less allows any size. A larger picture is halved once from the captured
        // pixels and encoded again; the result isn't measured a second time.
        if (maxLength > 0 && std::ssize(bytes) > maxLength) {
            VantorCore::Log(Format("VantorCore.TakeScreenshotBytes downsizing as byte length {0} exceeds {1}",
                                   bytes.size(), maxLength));
            bytes = ToOpaquePng(DownsampleImage(*Make<Texture>(*picture.Get()))->GetPixels());
        }
    } else {
        VantorCore::LogError(
            "VantorCore.TakeScreenshotBytes: the screen couldn't be read, so there are no bytes");
    }
    VantorCore::Log("VantorCore.TakeScreenshotBytes sending bytes...");
    // After a failure the completion still comes, with an empty string.
    if (completion) completion(bytes);
}

// ---------------------------------------------------------------- files

// Halves it once; it may still be larger than it should be.
int64_t Screenshots::RestrictImageFileSize(const std::string& path, int64_t maxSize) {
    const std::optional<std::string> bytes = ReadFile(path);
    if (!bytes) {
        VantorCore::LogError("Image file not found at " + path);
        return 0;
    }
    // Gives the size that the file has at the end: the old one when it was small enough, or when
    // it couldn't be decoded or rewritten. Only a file that can't be read gives 0.
    const int64_t size = std::ssize(*bytes);
    if (size <= maxSize) return size;

    const Shared<Texture> image = Texture::FromFile(path);
    if (image->m_isPlaceholder) return size;  // no picture, which the log tells
    VantorCore::Log(Format("VantorCore: resampling {0}x{1} image as file size too big ({2})", image->Width(),
                           image->Height(), size));
    const Shared<Texture> half = DownsampleImage(*image);
    if (!WritePng(path, half->GetPixels())) return size;
    VantorCore::Log(Format("VantorCore: image resampled to {0}x{1}, file size now {2}", half->Width(),
                           half->Height(), SizeOf(path)));
    return SizeOf(path);
}

Shared<Texture> Screenshots::DownsampleImage(const Texture& image) {
    VantorCore::Log("VantorCore: downsampling pixel data");
    return CreateTexture::Supersample(image, 2, 2);
}

// "Photo.png" gives "Photo0008.png" when the highest one there is "Photo0007.png".
std::string Screenshots::CreateNumberedFilenameInPhotoStorage(const std::string& name) {
    const std::filesystem::path file(name);
    const std::string base = file.stem().string(), extension = file.extension().string();
    int highest = 0;
    std::error_code error;
    for (const auto& entry :
         std::filesystem::directory_iterator(VantorCore::GetPictureStorageDirectory(), error)) {
        const std::string other = entry.path().filename().string();
        // The length check comes first because the subtraction below is unsigned and would wrap
        // for a shorter name.
        if (other.size() < name.size() || !other.starts_with(base) || !other.ends_with(extension)) continue;
        // What stands between base and extension: for "Photo.png" and "Photo0007.png" these are 13
        // - 9 = 4 characters from position 5, "0007".
        const std::string digits = other.substr(base.size(), other.size() - name.size());
        // "Photo.png" itself leaves no digits; it passes the test but parses to nothing and counts
        // as 0. A name such as "Photo_old.png" is passed over.
        if (std::ranges::all_of(digits, [](char c) { return CharExtentions::IsDigit(c); }))
            highest = std::max(highest, TryParseNumber<int>(digits).value_or(0));
    }
    // A folder that is empty or can't be read gives 1, so "Photo0001.png". Four digits are the
    // least, not the most: after 9999 comes 10000.
    return Format("{0}{1:D4}{2}", base, highest + 1, extension);
}

void Screenshots::SaveScreenshotToPhotoAlbum(const std::string& name, int64_t maxFileSize,
                                             std::function<void()> completion) {
    // Twice the window along each side: 1280x720 gives 2560x1440, and the one halving for
    // maxFileSize leads back to 1280x720.
    constexpr int kSuperSize = 2;
    const std::string numbered = CreateNumberedFilenameInPhotoStorage(name);
    const auto onTaken = [numbered, completion = std::move(completion)] {
        const std::string path = VantorCore::GetPictureStorageDirectory() + "/" + numbered;
        // TakeScreenshot calls back after a failure too, so the file's size decides whether there
        // is something for the gallery.
        if (SizeOf(path) > 0) {
            VantorCore::Log("... Saving screenshot to photo album");
            if (!Device::SaveToGallery(path)) VantorCore::LogError("VantorCore: the gallery refused " + path);
        } else {
            VantorCore::LogError("VantorCore: there is no screenshot for the photo album");
        }
        if (completion) completion();
    };
    TakeScreenshot(numbered, maxFileSize, onTaken, kSuperSize);
}

}  // namespace torvex::game
