#ifndef GREETING_H
#define GREETING_H
#ifdef __cplusplus
extern "C" {
#endif

/* Greets through the run time. The buffer has 100 bytes. */
void greet(char* buffer, const char* name);

/* What tells the run time from the host's C library: its own text for its own error number. */
const char* shortageText(void);
#define SHORTAGE_TEXT "There is not enough memory."

#ifdef __cplusplus
}
#endif
#endif
