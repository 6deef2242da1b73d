/* Written as in 1989: each function is declared where it is used, and no header included. */
extern void free();
char* strdup();

void terminate(char* text) { free(text); }

int main()
{
    char *malloc(), *realloc(), *calloc(), *sprintf();
    int printf(), sscanf(), strcmp();
    void exit();
    char* text = realloc(malloc(10), 100);
    int number = 0;
    sprintf(text, "%d", 42);
    sscanf(text, "%d", &number);
    printf("%s\n", text);
    terminate(strdup(text));
    free(calloc(1, 10));
    exit(strcmp(text, "42") != 0 || number != 42);
    return 1;
}
