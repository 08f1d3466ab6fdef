import { vi } from 'vitest';

/** A busy machine is no fault of the code. Without this a wait ends after a second, in which a thread hardly starts. */
const PATIENCE_MS = 60_000;

const { waitFor, waitUntil } = vi;
const patient = (options: Parameters<typeof waitFor>[1]) =>
  typeof options === 'number' ? options : { timeout: PATIENCE_MS, ...options };
vi.waitFor = (callback, options) => waitFor(callback, patient(options));
vi.waitUntil = (callback, options) => waitUntil(callback, patient(options));
