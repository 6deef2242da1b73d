/*
 * Decodes films by running ffprobe and ffmpeg as child processes and reading what they write into
 * a pipe. Opening a film asks ffprobe for its size, rate and length and wraps the open file in a
 * source. A reader of that source starts one ffmpeg for pictures and another for sound when they
 * are first needed. It counts what each gives next, because reading on is cheap and a jump means
 * starting the program anew.
 */
#include "platform/media/film/hostfilm.h"
#include "platform/media/mediaservices.h"
#include "platform/media/sound/mediafile.h"
#include <charconv>
#include <fcntl.h>
#include <math.h>
#include <signal.h>
#include <spawn.h>
#include <sstream>
#include <stdio.h>
#include <string>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// A program whose output is read. It finds the film as its standard input, also when another file
// has taken its name.
class Child
{
public:
    Child(const File& film, const std::vector<std::string>& words);
    ~Child();
    Child(const Child&) = delete;

    size_t read(char* target, size_t size) const; // less only at the end

private:
    pid_t process = 0;
    int output = -1;
};

}

// On Linux, opening this path opens the film's file anew with an offset of its own, so the
// decoders of pictures and sound seek independently although both get the same descriptor.
static constexpr char input[] = "file:/dev/stdin";

Child::Child(const File& film, const std::vector<std::string>& words)
{
    int ends[2];
    // O_CLOEXEC keeps the ends out of programs that other threads start meanwhile; one that held
    // the writing end would delay the end of the output. Without a pipe, output stays -1 and read
    // gives 0 bytes.
    if (pipe2(ends, O_CLOEXEC) != 0)
        return;
    std::vector<char*> arguments;
    for (const std::string& word : words)
        arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, fileno(film.get()), STDIN_FILENO);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t none;
    sigemptyset(&none);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK);
    // With more rights than its user's, the program doesn't take the user's word for what to run.
    const std::string name = (secure_getenv("PATH") ? "" : "/usr/bin/") + words[0];
    if (posix_spawnp(&process, name.c_str(), &actions, &attributes, arguments.data(), environ) != 0)
        process = 0;
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    // While this process held the writing end, read would go on waiting after the program has
    // ended.
    close(ends[1]);
    output = ends[0];
}

Child::~Child()
{
    if (output >= 0)
        close(output);
    if (process) {
        // Closing the pipe doesn't stop a program that is busy decoding, and without the wait it
        // would stay as a zombie.
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
    }
}

size_t Child::read(char* target, size_t size) const
{
    size_t done = 0;
    // A pipe hands over what it has at the moment, often less than a picture.
    while (done < size) {
        const ssize_t count = ::read(output, target + done, size - done);
        if (count < 0 && errno == EINTR)
            continue;
        if (count <= 0)
            break;
        done += static_cast<size_t>(count);
    }
    return done;
}

namespace {

class HostFilm : public FilmSource
{
public:
    HostFilm(File file, const FilmFormat& format) : format(format), file(std::move(file)) {}
    std::unique_ptr<FilmReader> open() const override;

    // Decodes from a time in seconds on.
    std::unique_ptr<Child> decode(double from, const std::vector<std::string>& how) const
    {
        // The order matters to ffmpeg: -ss before -i seeks in the input, while the words of how,
        // after it, are for the output.
        std::vector<std::string> words{
            "ffmpeg", "-nostdin",           "-v", "quiet", "-protocol_whitelist", "file",
            "-ss",    std::to_string(from), "-i", input};
        words.insert(words.end(), how.begin(), how.end());
        words.push_back("pipe:1");
        return std::make_unique<Child>(file, words);
    }

    const FilmFormat format;

private:
    const File file;
};

// Reads on as long as it is asked for what follows, else the decoder starts anew. When it is asked
// for the picture before, it reads several that lead there and keeps them.
class HostReader : public FilmReader
{
public:
    explicit HostReader(const HostFilm& film) : film(film) {}
    void readPicture(size_t number, Picture& picture) override;
    void readSound(size_t firstFrame, int16_t* samples, size_t frames) override;

private:
    const HostFilm& film;
    std::unique_ptr<Child> pictures, sound;
    size_t nextPicture = 0, nextFrame = 0;
    std::vector<char> rows;
    size_t firstKept = 0;
    std::vector<Picture> kept;
};

}

std::unique_ptr<FilmReader> HostFilm::open() const { return std::make_unique<HostReader>(*this); }

// The picture must have its full size already, as decoded rows are copied into it without
// resizing. Up to 50 pictures ahead are decoded and passed over. Going back starts up to 25
// pictures early, fewer if they are large: at 1920 by 1080 one has 6220800 bytes, so 10 fit the
// room. Asked for 98 when 100 is next, the decoder starts at 88, and 97 down to 88 then come from
// kept.
void HostReader::readPicture(size_t number, Picture& picture)
{
    constexpr size_t nearby = 50; // cheaper to decode than to start anew
    constexpr size_t roomForKept = 64 << 20;
    if (number >= firstKept && number - firstKept < kept.size()) {
        picture = kept[number - firstKept];
        return;
    }
    const FilmFormat& format = film.format;
    const bool goesBack = pictures && number < nextPicture && number + nearby >= nextPicture;
    if (!pictures || number < nextPicture || number > nextPicture + nearby) {
        const size_t most = std::min(nearby / 2, roomForKept / format.pictureSize());
        nextPicture = goesBack ? number - std::min(number, most) : number;
        // With -r the pictures are evenly spaced, so that counting them gives their numbers; vflip
        // puts the lowest row first, as Picture has it.
        pictures = film.decode(
            static_cast<double>(format.timeOf(nextPicture)) / 3000,
            {"-an", "-r", std::to_string(format.pictures) + "/" + std::to_string(format.seconds),
             "-vf", "vflip", "-f", "rawvideo", "-pix_fmt", "bgr24"});
    }
    kept.clear();
    firstKept = nextPicture;
    const size_t width = size_t{format.width} * 3;
    rows.resize(width * format.height);
    for (; nextPicture <= number; ++nextPicture) {
        if (pictures->read(rows.data(), rows.size()) < rows.size())
            return;
        // The decoder's rows are packed, but a picture's end at whole words: 322 pels are 966
        // bytes there and 968 here.
        for (size_t row = 0; row < format.height; ++row)
            std::copy_n(rows.data() + row * width, width, picture.data() + row * format.rowSize());
        if (goesBack)
            kept.push_back(picture);
    }
}

void HostReader::readSound(size_t firstFrame, int16_t* samples, size_t frames)
{
    const SoundFormat& format = film.format.sound;
    if (!sound || firstFrame != nextFrame)
        sound = film.decode(static_cast<double>(firstFrame) / format.samplesPerSecond,
                            {"-vn", "-ac", std::to_string(format.channels), "-ar",
                             std::to_string(format.samplesPerSecond), "-f", "s16le"});
    // Moves on by what was asked for, even past the end, so that silence there doesn't start a
    // decoder for each call.
    nextFrame = firstFrame + frames;
    const size_t size = frames * format.frameSize();
    char* const bytes = reinterpret_cast<char*>(samples);
    const size_t done = sound->read(bytes, size);
    std::fill_n(bytes + done, size - done, '\0');
}

uint32_t openHostFilm(const char* path, Film& film)
{
    File file;
    uint64_t size = 0;
    if (const uint32_t error = openMediaFile(path, file, size))
        return error;
    const Child probe(file,
                      {"ffprobe", "-v", "quiet", "-protocol_whitelist", "file", "-select_streams",
                       "v:0", "-show_entries", "stream=width,height,r_frame_rate:format=duration",
                       "-of", "default=noprint_wrappers=1", input});
    std::string answer(4096, '\0');
    answer.resize(probe.read(answer.data(), answer.size()));

    FilmFormat format{.width = 0, .height = 0};
    double duration = 0;
    std::istringstream lines(answer);
    for (std::string line; std::getline(lines, line);) {
        // Each sscanf changes its fields only on a line that begins with its name;
        // r_frame_rate=30000/1001 gives 30000 pictures in 1001 seconds.
        sscanf(line.c_str(), "width=%u", &format.width);
        sscanf(line.c_str(), "height=%u", &format.height);
        sscanf(line.c_str(), "r_frame_rate=%u/%u", &format.pictures, &format.seconds);
        if (constexpr std::string_view name = "duration="; line.starts_with(name))
            std::from_chars(&line[name.size()], line.data() + line.size(), duration);
    }
    // Keeps times in 1/3000 s within 32 bits, about 16 days. A duration that is missing or can't
    // be read stays 0 and is refused, also when ffprobe can't be run.
    constexpr double longest = UINT32_MAX / 3000;
    if (!format.isPossible() || !(duration > 0 && duration < longest))
        return MEDIA_BAD_FORMAT;
    film = {format,
            {std::make_shared<HostFilm>(std::move(file), format), 0,
             static_cast<size_t>(lround(duration * 3000))}};
    return MEDIA_OK;
}
