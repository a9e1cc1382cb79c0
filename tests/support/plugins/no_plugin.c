/* A library that is no plug-in: it exports neither Init nor InitW. */
int SomethingElse(void);
int SomethingElse(void) { return 1; }
