// A FidelityFX runtime of the tests' own: it notes what it is asked, and draws plainly what it is to draw. A generated
// frame is the game's, with a bar of magenta at its left.
#pragma once

#include <vector>

#include "fidelityfx/ffx_api.h"

struct FidelityFxNotes {
  std::vector<ffxCreateContextDescUpscale> upscalers;
  std::vector<ffxDispatchDescUpscale> upscales;
  std::vector<ffxCreateContextDescFrameGeneration> generators;
  std::vector<ffxDispatchDescFrameGenerationPrepare> prepares;
  std::vector<ffxConfigureDescFrameGeneration> configurations;
  std::vector<ffxDispatchDescFrameGeneration> generations;
  int destroyed = 0;
  int refused = 0;                // contexts
  bool refuses_contexts = false;  // that follow
  uint32_t answer = 0;            // to the dispatches that follow
};

#ifdef FIDELITYFX_NOTES_LIBRARY
extern "C" __declspec(dllexport) FidelityFxNotes& Notes();
#else
extern "C" __declspec(dllimport) FidelityFxNotes& Notes();
#endif
