/*
 * Shows the courtyard, as the stage helper builds it, unchanged.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

static const Gallery::Page page("lights", [] { Gallery::Courtyard(); });
