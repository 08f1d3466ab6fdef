/** Versions that a stored result names, so that a later reader knows by which rules it was made. */
export const ENGINE_VERSION = '1.0.0';
export const FORMULA_PACK_VERSION = '1.0.0';
export const THRESHOLD_SET_VERSION = '1.0.0';
export const TEMPLATE_VERSION = '1.0.0';
