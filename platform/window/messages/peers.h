// Messages to and from windows of other programs on the same display. They carry two words and an
// answer; whatever a word points to has to lie in memory that the processes share.
#pragma once
#include "platform/window/core/core.h"

// Makes the program known to the others. Before its first window.
void openPeers();
// The host's thread waits for it and serves what comes; -1: nobody can reach the program.
extern int peerSocket;
void servePeers();

// In milliseconds: as long the user waits for a program that may hang.
constexpr uint32_t PATIENCE = 1000;

uint32_t programOf(WindowHandle window);
bool isForeign(WindowHandle window);
// As WinSendMsg and WinPostMsg. A program that is gone answers 0.
MessageWord sendToPeer(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2);
// The message lives until its answer comes. False when it can't come.
bool leaveWithPeer(const std::shared_ptr<SentMessage>& message);
// Fails with the reason.
bool postToPeer(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2);
void answerPeer(const SentMessage& message);

// The thread that owns the window; 0 for a dead one, and when the program doesn't answer.
uint32_t peerThreadOf(WindowHandle window);
// Whether the window exists. That of a program that lives and doesn't answer counts as there.
bool isInPeer(WindowHandle window);
// As targetAt. The program answers however busy its windows' threads are; 0 when it doesn't.
WindowHandle peerTargetAt(WindowHandle topLevel, PelPoint onDesktop);
// A text of a drag that another program has.
std::string peerText(uint32_t program, MessageWord handle);
// How many of them were given to other programs. Who asks for them doesn't hang.
uint32_t textsGivenToPeers();
