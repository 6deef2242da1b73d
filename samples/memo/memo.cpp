// Records what is said, shows how loud it is, and plays it. The file is the program's argument, or
// memo.wav; it is written when a recording ends.
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iapp.hpp>
#include <icmdhdr.hpp>
#include <iexcept.hpp>
#include <iframe.hpp>
#include <immwave.hpp>
#include <imsgbox.hpp>
#include <iprogind.hpp>
#include <ipushbut.hpp>
#include <isetcv.hpp>
#include <istattxt.hpp>
#include <itimer.hpp>

enum { frameId = 1, canvasId, textId, loudnessId, buttonsId, recordId, playId, stopId };

// Keeps no state of its own about recording or playing: look() asks the device after a command and
// on every tick, and sets the buttons by the answer.
class MemoWindow : public IFrameWindow, public ICommandHandler
{
public:
    explicit MemoWindow(const IString& file)
        : IFrameWindow("Memo", frameId), canvas(canvasId, this, this),
          text(textId, &canvas, &canvas), loudness(loudnessId, &canvas, &canvas, {}, 101),
          buttons(buttonsId, &canvas, &canvas), record(recordId, &buttons, &buttons),
          play(playId, &buttons, &buttons), stop(stopId, &buttons, &buttons)
    {
        // Positions and lengths are in milliseconds from here on; look() and percentNow() reckon
        // with that.
        sound.load(file, false).setTimeFormat(IMMTime::millisecondFormat);
        record.setText("~Record").enableTabStop();
        play.setText("~Play").enableTabStop();
        stop.setText("~Stop").enableTabStop();
        buttons.setMargin({}).setPad({10, 0});
        canvas.setDeckOrientation(ISetCanvas::vertical).setMargin({20, 20}).setPad({10, 10});
        setClient(&canvas);
        look();
        handleEventsFor(this);
        record.setFocus();
        show();
        // Playing ends and the voice changes without any command, so the window looks again every
        // 50 milliseconds.
        timer.start(new Look(*this), 50);
    }
    ~MemoWindow()
    {
        // The timer goes first, as its Look holds a reference to this window.
        timer.stop();
        stopHandlingEventsFor(this);
    }

protected:
    Boolean command(ICommandEvent& event) override
    try {
        switch (event.commandId()) {
        case recordId:
            if (sound.length())
                sound.deleteSelection(IMMMillisecondTime(0)); // the last recording
            sound.record();
            break;
        case playId:
            sound.play(IMMMillisecondTime(0));
            break;
        case stopId:
            // The mode is read before stop(), which ends it. Only a recording is saved; stopping
            // the playback leaves the file as it is.
            if (const bool isNew = sound.mode() == IMMDevice::recording; sound.stop(), isNew)
                sound.save();
            break;
        default:
            return false;
        }
        look();
        return true;
    } catch (const IException& error) { // there is no microphone, or the disk is full
        // When this is empty, the exception's own text is shown.
        const IString reason = IMMNotifyEvent::errorText(error.errorId());
        IMessageBox(this).show(reason.length() ? reason : IString(error.text()),
                               IMessageBox::okButton | IMessageBox::errorIcon);
        return true;
    }

private:
    struct Look : ITimerFn
    {
        explicit Look(MemoWindow& window) : window(window) {}
        void run(unsigned long) override { window.look(); }
        MemoWindow& window;
    };

    void look()
    {
        const IMMDevice::Mode mode = sound.mode();
        const bool isBusy = mode == IMMDevice::recording || mode == IMMDevice::playing;
        record.enable(!isBusy);
        play.enable(!isBusy && sound.length());
        stop.enable(isBusy);
        // Of 101 ticks the last is 100, which is the most that percentNow() gives.
        loudness.moveArmToTick(mode == IMMDevice::recording ? percentNow() : 0);
        // Whole seconds, rounded down: 2999 milliseconds are shown as 2.
        text.setText(IString(sound.position() / 1000) + " of " + IString(sound.length() / 1000) +
                     " seconds");
    }

    // The highest of the latest samples, which have 16 bits.
    unsigned long percentNow() const
    {
        // The last 50 milliseconds: at 1000 they begin at 950. At 30 they begin at 0, as the
        // minimum keeps the unsigned difference from wrapping round.
        const unsigned long end = sound.position(), start = end - std::min(end, 50ul);
        const IMMMillisecondTime from(start), to(end);
        IMMAudioBuffer latest(sound.cutCopyBufferSize(from, to));
        sound.copyToBuffer(latest, from, to);
        const IString bytes = latest.data();
        int highest = 0;
        // An odd byte at the end is left out, and an empty buffer leaves the highest at 0.
        for (unsigned long place = 0; place + 1 < bytes.length(); place += 2) {
            short sample;
            // Copied, since the bytes need not be aligned for a short.
            std::memcpy(&sample, static_cast<const char*>(bytes) + place, sizeof sample);
            // Taken as an int, since the lowest sample, -32768, has no positive counterpart in a
            // short.
            highest = std::max(highest, std::abs(int{sample}));
        }
        // 16384 gives 50, -32768 gives 100 and 32767 gives 99.
        return highest * 100 / 32768;
    }

    IMMWaveAudio sound;
    ITimer timer;
    // Parents are declared before their children, so they are constructed first and destroyed
    // last.
    ISetCanvas canvas;
    IStaticText text;
    IProgressIndicator loudness;
    ISetCanvas buttons;
    IPushButton record, play, stop;
};

int main(int argc, char* argv[])
{
    IApplication::current().setArgs(argc, argv);
    const IString file = IApplication::current().argv(1);
    MemoWindow window(file.length() ? file : IString("memo.wav"));
    IApplication::current().run();
}
