/*
 * Takes the time of day from the local clock and passes it on as cell fields or text. For text
 * only the three time fields are filled and the date stays zero, so formats should ask for the
 * time alone.
 */
#include "itime.hpp"
#include "runtel.hpp"
#include "timetext.hpp"

ITime ITime::now()
{
    long now = runtel::time(nullptr);
    const runtel::tm* local = runtel::localtime(&now);
    return ITime(local->tm_hour, local->tm_min, local->tm_sec);
}

ITime::operator CellTime() const
{
    return {static_cast<std::uint8_t>(hours()), static_cast<std::uint8_t>(minutes()),
            static_cast<std::uint8_t>(seconds()), 0};
}

IString ITime::asString(const char* format) const
{
    runtel::tm time = {};
    time.tm_hour = static_cast<int>(hours());
    time.tm_min = static_cast<int>(minutes());
    time.tm_sec = static_cast<int>(seconds());
    return timeText(format, time);
}
