// Drives media devices. A device is opened by a text and then takes commands, each with a record
// whose first word is the window that hears how the command ends. A module that is loaded by the
// first who needs it.
#pragma once
#include "platform/kernel/modulenames.h"
#include "platform/window/window.h"

enum MediaCommand : uint16_t {
    MEDIA_OPEN = 1, // in notifications only
    MEDIA_CLOSE,
    MEDIA_PLAY = 4,
    MEDIA_SEEK,
    MEDIA_STOP,
    MEDIA_PAUSE,
    MEDIA_INFORMATION,
    MEDIA_CAPABILITY,
    MEDIA_STATUS,
    MEDIA_SET = 12,
    MEDIA_STEP,
    MEDIA_RECORD,
    MEDIA_SAVE = 16,
    MEDIA_CUE,
    MEDIA_CUE_POINT = 19,
    MEDIA_POSITION_MESSAGES,
    MEDIA_LOAD = 22,
    MEDIA_ACQUIRE,
    MEDIA_RELEASE,
    MEDIA_MASTER_AUDIO, // to the device 0, which is always open
    MEDIA_DISC_TABLE,   // a record of disctable.h for each track
    MEDIA_CONNECTOR = 28,
    MEDIA_RESUME,
    MEDIA_CONNECTOR_INFORMATION = 31,
    MEDIA_CONNECTION = 33,
    MEDIA_PUT = 44, // video
    MEDIA_REFRESH = 47,
    MEDIA_WHERE = 51,
    MEDIA_WINDOW,
    MEDIA_DELETE = 53,
    MEDIA_CUT,
    MEDIA_PASTE,
    MEDIA_COPY,
    MEDIA_REDO,
    MEDIA_UNDO,
};

// With every command. Without one of these it returns at once and nobody hears of its end.
enum CallType : uint32_t { CALL_NOTIFY = 0x1, CALL_WAIT = 0x2 };

enum MediaFlags : uint32_t {
    FROM_GIVEN = 0x4,
    TO_GIVEN = 0x8,
    SEEK_TO_START = 0x100,
    SEEK_TO_END = 0x200,
    STEP_BACKWARDS = 0x200,
    RECORD_INSERT = 0x100,
    RECORD_OVER = 0x200,
    SAVE_AS = 0x100,
    ACQUIRE_IN_LINE = 0x400,
    TURN_ON = 0x100, // cue points, position messages, connectors
    TURN_OFF = 0x200,
    TO_PROGRAM = 0x100, // the program's own buffer instead of the service's
    FROM_PROGRAM = 0x200,
    PASTE_CONVERT = 0x400, // sound of another format
    LOAD_READ_ONLY = 0x8000,
    INFORM_PRODUCT = 0x100,
    INFORM_FILE = 0x200,
    INFORM_DISC_ID = 0x10000,
    INFORM_PRODUCT_CODE = 0x20000,
    CAN_COMMAND = 0x100,
    CAN_ITEM = 0x200,
    CAN_WAVE_FORMAT = 0x400, // with CAN_ITEM
    CONNECTOR_ASK = 0x400,
    // Video.
    PLAY_FAST = 0x2000,
    PLAY_AT_SPEED = 0x4000,
    PLAY_SCAN = 0x8000,
    PLAY_SLOW = 0x10000,
    INFORM_VIDEO_FILE = 0x1000,
    PLACE_OF_PICTURE = 0x100, // in the window
    PLACE_IN_PICTURE = 0x200,
    REFRESH_FIRST = 0x100,
    REFRESH_SECOND = 0x200,
    WINDOW_GIVEN = 0x100,
    WINDOW_DEFAULT = 0x800,
    WINDOW_OF_MONITOR = 0x10000,
};

// One of the first three: alone with a level or TURN_ON or TURN_OFF, or with one of the others.
enum MasterAudioFlags : uint32_t {
    MASTER_HEADPHONES = 0x400,
    MASTER_SPEAKERS = 0x800,
    MASTER_VOLUME = 0x1000,
    MASTER_SAVE = 0x2000,
    MASTER_ASK_CURRENT = 0x4000,
    MASTER_ASK_SAVED = 0x8000,
};

enum MediaSettings : uint32_t {
    SET_OVER = 0x40,  // not at once
    SET_ITEM = 0x100, // alone with SET_ON or SET_OFF
    SET_ON = 0x200,
    SET_OFF = 0x400,
    SET_AUDIO = 0x1000,
    SET_SPEED_FORMAT = 0x8000,
    SET_TIME_FORMAT = 0x10000,
    SET_VOLUME = 0x80000,
    // Disc drives.
    SET_DOOR_OPEN = 0x2000,
    SET_DOOR_CLOSED = 0x4000,
    SET_DOOR_LOCKED = 0x20000,
    SET_DOOR_UNLOCKED = 0x40000,
    // Amplifiers, with SET_AUDIO.
    SET_BALANCE = 0x100000,
    SET_PITCH = 0x200000,
    SET_TREBLE = 0x400000,
    SET_BASS = 0x800000,
    SET_GAIN = 0x1000000,
    // Wave audio.
    SET_SAMPLES_PER_SECOND = 0x1000000,
    SET_BYTES_PER_SECOND = 0x2000000,
    SET_BLOCK_ALIGNMENT = 0x4000000,
    SET_FORMAT_TAG = 0x8000000,
    SET_CHANNELS = 0x10000000,
    SET_BITS_PER_SAMPLE = 0x80000000,
};

constexpr uint32_t operator|(CallType call, MediaFlags flag) { return uint32_t{call} | flag; }
constexpr uint32_t operator|(CallType call, MediaSettings flag) { return uint32_t{call} | flag; }

enum AudioChannel : uint32_t { CHANNEL_ALL, CHANNEL_LEFT, CHANNEL_RIGHT };

enum MediaMode : uint32_t {
    MODE_NOT_READY = 1,
    MODE_PAUSED,
    MODE_PLAYING,
    MODE_STOPPED,
    MODE_RECORDING,
};

enum MediaStatusItem : uint32_t {
    STATUS_LENGTH = 2,
    STATUS_MODE,
    STATUS_TRACKS,
    STATUS_POSITION,
    STATUS_MEDIUM = 7,
    STATUS_VOLUME,
    STATUS_USE,
    STATUS_TIME_FORMAT,
    STATUS_SPEED_FORMAT,
    STATUS_VIDEO_MONITORING,
    STATUS_AUDIO = 13,
    STATUS_CAN_REDO = 32,
    STATUS_CAN_UNDO = 48,
    STATUS_PITCH = 0x1000,
    STATUS_TREBLE,
    STATUS_BASS,
    STATUS_BALANCE,
    STATUS_GAIN,
    STATUS_MONITORING,
    STATUS_MEDIUM_NUMBER = 0x5000, // another for each that is put in, 0 for none
    STATUS_PAUSED_MODE,            // what a pause has interrupted, 0 for nothing
    STATUS_SAMPLES_PER_SECOND = 0x6001,
    STATUS_BYTES_PER_SECOND,
    STATUS_BLOCK_ALIGNMENT,
    STATUS_FORMAT_TAG,
    STATUS_CHANNELS,
    STATUS_BITS_PER_SAMPLE,
    STATUS_VIDEO_WINDOW = 0x7000,
    STATUS_FORWARD = 0x7009,
    STATUS_NORMAL_SPEED,
    STATUS_VIDEO_WIDTH,
    STATUS_VIDEO_HEIGHT,
    STATUS_SPEED = 0x7015,
    STATUS_VIDEO_CHANNELS = 0x800D,
    STATUS_VIDEO_BITS_PER_SAMPLE,
    STATUS_VIDEO_SAMPLES_PER_SECOND,
    STATUS_VIDEO_FORMAT_TAG,
    STATUS_VIDEO_BLOCK_ALIGNMENT,
    STATUS_VIDEO_BYTES_PER_SECOND,
    STATUS_MONITOR_WINDOW = 0x8018,
};

enum MediaCapabilityItem : uint32_t {
    CAN_EJECT = 1,
    CAN_LOCK,
    CAN_PLAY,
    CAN_TRANSFER,
    CAN_RECORD,
    CAN_INSERT,
    CAN_SAVE,
    CAN_SET_VOLUME,
    CAN_STREAM,
    DEVICE_TYPE,
    HAS_AUDIO,
    HAS_VIDEO,
    PREROLL_TIME,
    PREROLL_TYPE,
    USES_FILES,
    CAN_STRETCH_AND_REVERSE = 0x7000,
    WIDEST_VIDEO = 0x7002,
    HIGHEST_VIDEO,
    MOST_VIDEO_WINDOWS = 0x7006,
    HAS_OVERLAY = 0x7008,
    SPEED_FAST = 0x700A,
    SPEED_SLOW,
    SPEED_NORMAL,
    SPEED_LOWEST,
    SPEED_HIGHEST,
};

enum MediaDeviceType : uint32_t {
    DEVICE_AUDIO_CD = 1,
    DEVICE_CD_XA = 3,
    DEVICE_SEQUENCER,
    DEVICE_AMPLIFIER_MIXER,
    DEVICE_WAVE_AUDIO = 7,
    DEVICE_DIGITAL_VIDEO = 10,
};
enum : uint32_t { MONITOR_VIDEO = 1, MONITOR_AMPLIFIER }; // with SET_ITEM
// With SET_ITEM, for the sound of video.
enum VideoSetting : uint32_t {
    VIDEO_CHANNELS = 0x8002,
    VIDEO_BITS_PER_SAMPLE,
    VIDEO_SAMPLES_PER_SECOND,
    VIDEO_FORMAT_TAG,
    VIDEO_BLOCK_ALIGNMENT,
    VIDEO_BYTES_PER_SECOND,
};
enum MediaConnector : uint32_t { CONNECTOR_WAVE_STREAM = 1 };
constexpr uint32_t SPEED_PERCENT = 3;
constexpr uint16_t FORMAT_PCM = 1;

// To the window of a command.
enum MediaMessage : uint32_t {
    MM_COMMAND_ENDED = 0x500, // MediaEnd | user word << 16; device | command << 16
    MM_USE,                   // device; MediaUse
    MM_POSITION,              // user word; in 1/3000 s
    MM_CUE_POINT,             // user word; in 1/3000 s
    MM_DEVICE_EVENT = 0x505,
};
enum MediaEnd : uint16_t { END_SUCCESS, END_SUPERSEDED, END_ABORTED };
enum MediaUse : uint16_t { USE_LOST = 1, USE_GAINED };

enum MediaError : uint32_t {
    MEDIA_OK,
    MEDIA_BAD_TEXT = 5001,
    MEDIA_NO_SUCH_DEVICE,
    MEDIA_NOT_OPEN,
    MEDIA_UNKNOWN_COMMAND,
    MEDIA_BAD_PARAMETER,
    MEDIA_BAD_TIME,
    MEDIA_BAD_FORMAT,
    MEDIA_OTHER_FORMAT,
    MEDIA_NO_FILE_NAME,
    MEDIA_FILE_NOT_FOUND,
    MEDIA_FILE_DAMAGED,
    MEDIA_FILE_NOT_WRITTEN,
    MEDIA_READ_ONLY,
    MEDIA_NO_CUE_POINT,
    MEDIA_DOOR_LOCKED,
    MEDIA_IN_USE,
    MEDIA_NO_MICROPHONE,
    MEDIA_USE_LOST = 5034,
    MEDIA_BUFFER_TOO_SMALL = 5050,
    MEDIA_NO_MEDIUM,
    MEDIA_NO_CONNECTION = 5083,
    MEDIA_NOTHING_TO_UNDO = 5117,
    MEDIA_NOTHING_TO_REDO,
};

// The records of the commands. Times are in the device's current format.
struct MediaBlock
{
    WindowHandle window;
};
struct MediaRange : MediaBlock // play, record, seek with from only
{
    uint32_t from, to;
};
struct MediaPlay : MediaRange // of video
{
    uint32_t speed;
};
struct MediaPlace : MediaBlock // put, where
{
    int32_t left, bottom, right, top;
};
struct MediaRefresh : MediaBlock
{
    PelRect first, second;
};
struct MediaWindow : MediaBlock
{
    WindowHandle shown;
};
struct MediaCount : MediaBlock // seek, step
{
    uint32_t count;
};
struct MediaQuestion : MediaBlock // status, capability
{
    uint32_t answer, item, value;
};
struct MediaText : MediaBlock // information, disc table
{
    char* buffer;
    uint32_t size;
};
struct MediaFile : MediaBlock // load, save
{
    const char* name;
};
struct MediaSetting : MediaBlock
{
    uint32_t timeFormat, speedFormat, channel, level, over, item, value;
};
struct WaveSetting : MediaSetting
{
    uint16_t formatTag, channels;
    uint32_t samplesPerSecond, bytesPerSecond;
    uint16_t blockAlignment, bitsPerSample;
};
struct WaveQuestion : MediaQuestion
{
    uint32_t reserved, bitsPerSample, formatTag, samplesPerSecond, channels;
};
struct MediaCuePoint : MediaBlock // and position messages, whose time is the interval
{
    uint32_t time;
    uint16_t userWord;
};
struct MediaMaster : MediaBlock
{
    uint32_t answer, level;
};
struct MediaConnectorQuestion : MediaBlock
{
    uint32_t answer, type, index;
};
struct MediaConnectorInformation : MediaBlock
{
    uint32_t answer, deviceType, type, index, reserved;
};
struct MediaConnection : MediaBlock
{
    uint32_t type, reserved1, reserved2;
    uint16_t device; // the answer
    uint32_t reserved3, reserved4;
};

struct AudioHeader
{
    uint32_t size, reserved1, reserved2;
    uint16_t formatTag, channels;
    uint32_t samplesPerSecond, bytesPerSecond;
    uint16_t blockAlignment, bitsPerSample;
    uint8_t reserved[12];
};
static_assert(sizeof(AudioHeader) == 40);

struct MediaEdit : MediaBlock // delete, cut, copy, paste
{
    uint32_t from, to;
    void* data;
    uint32_t dataSize; // the answer is what the data needs
    AudioHeader* header;
};

LAYER_CALLS_BEGIN
// "open NAME [shareable] alias ALIAS wait" or "notify". The buffer gets the device's number.
uint32_t mciSendString(const char* text, char* buffer, uint16_t size, WindowHandle window,
                       uint16_t userWord);
uint32_t mciSendCommand(uint16_t device, uint16_t command, uint32_t flags, void* block,
                        uint16_t userWord);
// 0 when there is a text for the number.
uint32_t mciGetErrorString(uint32_t error, char* buffer, uint16_t size);
LAYER_CALLS_END
