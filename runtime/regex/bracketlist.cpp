/*
 * Reads a bracket list into a set of bits, one for each byte value or collating weight, counted
 * from the smallest weight. read() goes through the members one by one, and each of them adds its
 * bits and leaves its weights in lowest and highest and its character in latest. A following "-"
 * takes the start of its range from there, so these fields must be right after every member. Once
 * the set is complete, isOfBytes() and findFirstBytes() tell how it can be stored and which bytes
 * can begin a match.
 */
#include "runtime/regex/bracketlist.hpp"
#include "runtime/locale/currentlocale.hpp"
#include "runtime/regex/classmembers.hpp"
#include "runtime/regex/weightset.hpp"
#include <regex.h>
#include <string.h>

BracketList::BracketList(const CollateObject& collate, int flags)
    : collate(collate), flags(flags), ofBytes(collatesByBytes(collate)), weights(weightsOf(collate))
{}

int BracketList::read(const uint8_t*& text, uint8_t* members)
{
    at = text;
    set = members;
    bool isNegated = *at == '^';
    at += isNegated;
    int error = readMembers();
    // The text moves on after an error as well, so that the caller can report the place.
    text = at;
    if (!error && isNegated)
        negate();
    // This has to follow negate(), which would set the bit again.
    remove('\0'); // a range may have begun with it
    return error;
}

int BracketList::readMembers()
{
    // A "]" in first place is a member, so "[]a]" holds "]" and "a". A "-" is a member when it
    // comes first, stands before the closing "]" or follows a complete range.
    const uint8_t* const first = at;
    while (*at != ']' || at == first) {
        bool isRange = *at == '-' && at != first && at[1] != ']' && lowest != NO_RANGE;
        if (int error = isRange ? readRangeEnd() : readMember())
            return error;
    }
    ++at;
    return 0;
}

// A range is complete with its end: nothing after it goes on from there.
int BracketList::readRangeEnd()
{
    // Reading the end overwrites lowest and latest, so the start is put aside. With "[=a=]" as the
    // start, it is the lowest weight of that group, and with "[=e=]" as the end, highest is the
    // highest weight of that one.
    const int start = lowest;
    const wchar_t first = latest;
    if (start == CLASS_BEFORE)
        return REG_ERANGE;
    ++at;
    lowest = NO_RANGE;
    if (int error = readMember())
        return error;
    // A class as the end fails here, because addClass() leaves -1 in highest, which is below any
    // start.
    if (highest < start || !isInRange(start))
        return REG_ERANGE;
    addRange(start, highest);
    if (flags & REG_ICASE)
        addOtherRange(first, start);
    lowest = NO_RANGE;
    return 0;
}

void BracketList::addRange(int first, int last)
{
    for (int weight = first; weight <= last; ++weight)
        add(weight);
}

// Letters of both cases are in the same order, so [a-z] is [A-Z] as well.
void BracketList::addOtherRange(wchar_t first, int start)
{
    // Without a table of characters, a weight is the character itself, so the range can be walked
    // directly.
    if (!collate.characters) {
        for (int character = start; character <= highest; ++character)
            addOtherCase(character);
        return;
    }
    // If both ends have another case, one more range is enough: "a" and "z" give "A" to "Z". In
    // "[1-z]" the "1" has none, so every character must be checked for a weight within the range.
    const wchar_t otherFirst = otherCase(first), otherLast = otherCase(latest);
    if (otherFirst != first && otherLast != latest)
        return addRange(characterWeight(collate, otherFirst), characterWeight(collate, otherLast));
    for (int character = 1; character <= collate.largest; ++character)
        if (int weight = characterWeight(collate, character); weight >= start && weight <= highest)
            addOtherCase(character);
}

int BracketList::readMember()
{
    // A class, a group of equals or an element of several characters leaves this at zero, which
    // means that there is no single character whose other case could be taken.
    latest = '\0';
    if (!*at)
        return REG_EBRACK;
    uint8_t kind = at[0] == '[' ? at[1] : 0;
    if (kind != ':' && kind != '=' && kind != '.')
        return readCharacterMember();
    Name name;
    if (int error = readName(name))
        return error;
    return kind == ':' ? addClass(name) : kind == '=' ? addEquals(name) : addNamed(name);
}

int BracketList::readCharacterMember()
{
    wchar_t character = *at;
    int length = ofBytes ? 1 : readCharacter(&character, at);
    if (length < 0 || (character == LONG_CHARACTER && length > 1))
        return REG_EMBCHAR;
    if (int error = addOne(characterWeight(collate, character), character))
        return error;
    // Only a member that was added is passed over, so an error points to the character itself.
    at += length;
    return 0;
}

// From "[:" to behind ":]", and the same with other signs in place of the colons.
int BracketList::readName(Name& name)
{
    // In "[:alpha:]" the start is at "a" and the end at the second colon, which gives a length of
    // 5, and reading goes on behind the "]". An empty name and one of more than 31 bytes both
    // count as unknown.
    const uint8_t* const start = at + 2;
    const uint8_t* end = start;
    while (*end && (*end != at[1] || end[1] != ']'))
        ++end;
    if (!*end) {
        at = end;
        return REG_EBRACK;
    }
    name.length = end - start <= LONGEST_NAME ? end - start : 0;
    if (name.length == 0)
        return REG_ECTYPE;
    memcpy(name.text, start, name.length);
    name.text[name.length] = '\0';
    at = end + 2;
    return 0;
}

int BracketList::addClass(const Name& name)
{
    wctype_t mask = wctype(reinterpret_cast<const char*>(name.text));
    if (!mask)
        return REG_ECTYPE;
    if (ofBytes)
        findMembers(mask);
    else
        addMembers(mask);
    // For bytes, a "-" after a class is refused by readRangeEnd(). For weights, the range would
    // start from 0, which passes only if 0 is a valid weight.
    lowest = ofBytes ? CLASS_BEFORE : 0;
    highest = NO_RANGE;
    return 0;
}

template <class Change>
void BracketList::forEachByte(Change change)
{
    // Writes through uint8_t may alias the fields of this object, so pointer and count are held in
    // locals and need not be loaded again for each byte.
    uint8_t* const bytes = set;
    for (size_t i = 0, count = size(); i < count; ++i)
        bytes[i] = change(bytes[i], i);
}

void BracketList::findMembers(wctype_t mask)
{
    for (int character = 1; character <= lastCharacter(); ++character)
        if (iswctype(ofBytes ? btowc(character) : character, mask)) {
            add(characterWeight(collate, character));
            addOtherCase(character);
        }
}

void BracketList::addMembers(wctype_t mask)
{
    // Whether case is ignored is part of the key, since findMembers() then adds the other case of
    // each member too.
    const LocaleClass kind = {&collate, currentLocale->ctype, mask, (flags & REG_ICASE) != 0};
    uint8_t found[WeightSet::WHOLE] = {};
    const uint8_t* members = findClassMembers(kind);
    if (!members) {
        // findMembers() writes to set, so set points to an empty buffer for the time being.
        // Otherwise the members read earlier in this list would be kept as part of the class.
        uint8_t* const whole = set;
        set = found;
        findMembers(mask);
        set = whole;
        keepClassMembers(kind, found);
        members = found;
    }
    forEachByte([members](uint8_t byte, size_t place) { return byte | members[place]; });
}

// Everything with the same first weight as a character.
int BracketList::addEquals(const Name& name)
{
    wchar_t character = *name.text;
    int length = ofBytes ? 1 : readCharacter(&character, name.text);
    if (length < 0)
        return REG_EMBCHAR;
    // An element of several characters, or a character outside the table, has no entry to compare
    // first weights with, so it stands for itself alone.
    if (length < name.length || !collate.characters || character > collate.largest)
        return addNamed(name);

    auto firstWeight = [this](int character) {
        return weightIn(collate, collate.characters[character].weights, 0);
    };
    const int primary = firstWeight(character);
    if (!isInRange(primary))
        return REG_ECOLLATE;
    // The limits start crossed over, so the first equal character sets both of them.
    lowest = weights.largest;
    highest = weights.smallest;
    for (int equal = 1; equal <= collate.largest; ++equal)
        if (firstWeight(equal) == primary) {
            int weight = characterWeight(collate, equal);
            add(weight);
            addOtherCase(equal);
            lowest = weight < lowest ? weight : lowest;
            highest = weight > highest ? weight : highest;
        }
    return 0;
}

int BracketList::addNamed(const Name& name)
{
    wchar_t character = *name.text;
    int length = ofBytes ? 1 : readCharacter(&character, name.text);
    if (length == name.length)
        return addOne(characterWeight(collate, character), character);
    // Names such as "ch" reach this point. The element must use up the whole name, and a set of
    // bytes has no place for it.
    int weight = elementWeight(collate, name.text, &length);
    return length == name.length && !ofBytes ? addOne(weight, '\0') : REG_ECOLLATE;
}

int BracketList::addOne(int weight, wchar_t character)
{
    if (!isInRange(weight))
        return REG_ECOLLATE;
    add(weight);
    addOtherCase(character);
    lowest = highest = weight;
    latest = character;
    return 0;
}

void BracketList::add(int weight)
{
    // Weights outside the range have no bit and are passed over. With a smallest weight of 1, the
    // weight 10 has bit 9.
    if (isInRange(weight))
        setBit(set, weight - weights.smallest);
}

void BracketList::addOtherCase(wchar_t character)
{
    if (flags & REG_ICASE && character)
        add(ofBytes ? otherCaseOfByte(character) : characterWeight(collate, otherCase(character)));
}

void BracketList::negate()
{
    // The spare bits behind the largest weight are flipped too, so a reader of the set has to
    // check isInRange() first, as canBegin() does.
    forEachByte([](uint8_t byte, size_t) { return ~byte; });
    if (flags & REG_NEWLINE)
        remove('\n');
}

void BracketList::remove(wchar_t character)
{
    const int weight = characterWeight(collate, character);
    if (isInRange(weight))
        clearBit(set, weight - weights.smallest);
}

bool BracketList::isOfBytes(const uint8_t* members) const
{
    // Weights equal character codes only without a table and with a range from 0. Then the list is
    // ASCII if no bit from 0x80 on, that is from byte 16 of the set, is on.
    if (ofBytes || collate.characters || weights.smallest > 0)
        return ofBytes;
    for (size_t i = 0x80 / 8; i < size(); ++i)
        if (members[i])
            return false;
    return true;
}

bool BracketList::canBegin(const uint8_t* members, wchar_t character) const
{
    auto isMember = [&](int weight) {
        return isInRange(weight) && hasBit(members, weight - weights.smallest);
    };
    if (isMember(characterWeight(collate, character)))
        return true;
    if (!collate.characters || character > collate.largest)
        return false;
    // The character may also begin an element of several characters that is in the set. The list
    // of elements ends with one that has no text.
    const CollatingElement* element = collate.characters[character].elements;
    while (element && element->text &&
           !isMember(weightIn(collate, element->weights, collate.orders)))
        ++element;
    return element && element->text;
}

void BracketList::findFirstBytes(const uint8_t* members, uint8_t* map) const
{
    for (int byte = 0; byte < 256; ++byte) {
        wint_t character = ofBytes || isAscii(byte) ? byte : btowc(byte);
        // A byte that is no character by itself may be the first of a longer one, so it is let
        // through. The map is added to, because other alternatives may have put their bytes there.
        map[byte] |= character == WEOF || canBegin(members, character);
    }
}
