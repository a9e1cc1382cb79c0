// Text in the colour of its ground. A page that sets both may mean a ground that Qt doesn't know.
#pragma once

class QTextDocument;

void KeepTextLegible(QTextDocument& document);
