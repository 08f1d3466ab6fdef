/**
 * Versions that a stored result names, so that a later reader knows by which rules it was made. Whoever corrects how an
 * analysis or an estimated return is calculated raises the engine's: then the program makes them anew when it starts.
 */
export const ENGINE_VERSION = '1.0.0';
export const FORMULA_PACK_VERSION = '1.0.0';
export const THRESHOLD_SET_VERSION = '1.0.0';
export const TEMPLATE_VERSION = '1.0.0';
