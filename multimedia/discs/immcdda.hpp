// Plays audio discs by a program: the tracks that the user wants, in the order that he wants. The
// titles and the program of each disc are kept in a profile.
//
//   IMMAudioCD player;
//   player.enableRepeat().play();
//
// A disc counts in tracks. So the second track alone, as for a click on it in a list, is this; with
// the times that the table tells, the disc would stay silent:
//
//   const IMMAudioCDContents tracks = player.program();
//   player.play(IMMTrackMinSecFrameTime(tracks, 2, 0, 0, 0),
//               IMMTrackMinSecFrameTime(tracks, 3, 0, 0, 0)); // no end for the last one
#pragma once
#include "immcdcon.hpp"
#include "immremed.hpp"
#include "immtrack.hpp"
#include "iprofile.hpp"

class IMMAudioCDHandler;

class IMMAudioCD : public IMMRemovableMedia
{
public:
    // The event data is the address of the position, an IMMTrackMinSecFrameTime.
    static const INotificationId positionTimerId, trackStartedId;
    // In the profile. Titles of tracks have the number of the track for a key.
    static constexpr char discTitleKey[] = "IMMAudioCDDiscTitle";
    static constexpr char discProgramKey[] = "IMMAudioCDDiscProgram";

    // Without a profile the user's own. The profile is not owned.
    explicit IMMAudioCD(IProfile* profile = nullptr, Boolean openNow = true,
                        unsigned long deviceNumber = 0, Boolean shareable = true);
    IMMAudioCD(unsigned long deviceId, const IString& alias);
    ~IMMAudioCD() override;

    // The disc.
    IString discId(CallType call = wait) const;
    IString upc(CallType call = wait) const;
    unsigned long numberOfTracks(CallType call = wait) const;
    virtual IString uniqueDiscIdentifier() const; // empty without a disc
    IString discTitle() const;
    IString trackTitle(unsigned long track) const;
    IMMAudioCD& setDiscTitle(const IString& title);
    IMMAudioCD& setTrackTitle(const IString& title, unsigned long track);
    IProfile profile() const { return *settings; }
    IMMAudioCD& setProfile(IProfile* profile); // null as above

    // The program. A new table gets the one that was kept for its disc.
    IMMAudioCDContents getTableFromDisc();
    IMMAudioCD& setTableOfContents(const IMMAudioCDContents& table);
    IMMAudioCD& clearTableOfContents();
    IMMAudioCDContents program() const;
    IMMAudioCD& setProgram(const IMMAudioCDContents& program);
    IMMAudioCD& enableRepeat(Boolean enable = true);
    IMMAudioCD& disableRepeat() { return enableRepeat(false); }
    Boolean isRepeatEnabled() const { return repeats; }
    IMMAudioCD& enableAutoPlay(Boolean enable = true); // plays each disc that is put in
    IMMAudioCD& disableAutoPlay() { return enableAutoPlay(false); }
    Boolean isAutoPlayEnabled() const { return playsNewDiscs; }

    // Without times the program is played, from where the device is.
    IMMAudioCD& play(const IMMTime& from = IMMTime(), const IMMTime& to = IMMTime(),
                     Boolean resume = true, CallType call = notify) override;
    IMMAudioCD& stop(CallType call = wait) override;
    IMMAudioCD& pause(CallType call = wait) override;
    IMMAudioCD& resume(Boolean evenIfPaused = true, CallType call = wait) override;
    virtual IMMAudioCD& goToEntry(unsigned long position); // from 1
    virtual IMMAudioCD& goToEntry(IMMAudioCDContents::Cursor entry);
    Boolean goToCursor();
    IMMAudioCD& moveOneTrack(Boolean forward, unsigned long count);
    IMMAudioCD& moveForward(unsigned long count = 1)
    {
        return count ? moveOneTrack(true, count) : *this;
    }
    IMMAudioCD& moveBackward(unsigned long count = 1)
    {
        return count ? moveOneTrack(false, count) : *this;
    }
    // Until playing, stopping or going to an entry, ten times as fast as the disc plays, and
    // silent.
    IMMAudioCD& startScanningForward() { return startScanning(Scan::forward); }
    IMMAudioCD& startScanningBackward() { return startScanning(Scan::backward); }

    // Observers hear of the position once a second.
    IMMAudioCD& startPositionTimer();
    IMMAudioCD& stopPositionTimer();
    IMMAudioCD& suspendPositionTimer(); // until the device can be used again
    Boolean isPositionTimerEnabled() const { return wantsPositions; }

    // For handlers and timers.
    void handleCommandNotify(IMMNotifyEvent& event);
    void positionTimerTick();
    void scanTimerTick();
    void readPendingTable(); // of a disc that was there before the device could be used
    void takeNewDisc();      // whose table may have been read already
    Boolean isValidDeviceName(const IString& name) const override;

private:
    enum class Scan : std::uint8_t { none, forward, backward };

    void prepare(IProfile* profile);
    void readTable();
    void requireDisc(const IExceptionLocation& location) const;
    IMMAudioCD& startScanning(Scan direction);
    void forgetScan();
    void endScan();
    void playNextEntry();
    void playProgram(CallType call);
    void playEntry(const IMMTime& from);
    void moveCursor(bool forward);
    void seekToEntry();
    template <class Work>
    void inFormat(IMMTime::Format format, const Work& work);
    IMMTrackMinSecFrameTime trackTime();
    void tell(const INotificationId& id, const IMMTrackMinSecFrameTime& time);
    IString titleFor(const char* key) const;

    std::unique_ptr<IProfile> ownProfile;
    IProfile* settings = nullptr;
    std::optional<IMMAudioCDContents> table;
    IMMAudioCDContents::Cursor cursor; // the entry that is played
    std::optional<IMMTrackMinSecFrameTime> scanPosition;
    Scan scan = Scan::none;
    ITimer scanTimer, positionTimer;
    Boolean repeats = false, playsNewDiscs = false, wantsPositions = false, isTablePending = true;
    Boolean leadsOn = false; // the end of what is played brings on the next entry
    std::unique_ptr<IMMAudioCDHandler> handler;
};
