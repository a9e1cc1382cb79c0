/* A library that comes with ArvPlugNarrow. */
int PartOfPlugin(void);
int PartOfPlugin(void) { return 1; }
