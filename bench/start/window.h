// What the windows show that are raced against each other: much the same as the sample with the
// dice.
#pragma once

enum { WIDTH = 480, HEIGHT = 320, TABLE_COLOR = 0x26664A };
constexpr const char* TITLE = "Dice";
constexpr const char* LINE = "The sum is 7.";
constexpr const char* buttons[] = {"Roll", "Add one", "Take one away"};

struct MenuText
{
    const char* title;
    const char* items[3];
};
constexpr MenuText menus[] = {{"Dice", {"Roll", "Add one", "Take one away"}},
                              {"Color", {"White", "Red", "Blue"}}};

struct Place
{
    int x, y, width, height;
};
constexpr Place dice[] = {{60, 20, 140, 140}, {270, 20, 140, 140}};
