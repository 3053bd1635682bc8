#include "Gallery/Page.h"
#include "Gallery/Stage.h"

namespace {

const Gallery::Page page("village", [] { Gallery::Map("Pinarbasi", {200, 26, 80}, {240, 0, 120}); });

}
