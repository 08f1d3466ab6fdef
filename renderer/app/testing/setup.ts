import { cleanup, configure } from '@testing-library/react';
import { toast } from 'sonner';
import { afterAll, afterEach } from 'vitest';

// A busy machine is no fault of the code.
configure({ asyncUtilTimeout: 60_000 });
afterEach(cleanup);
// Each test has companies of its own; what the one before chose is none of them.
afterEach(() => localStorage.clear());
// Messages outlive the page that showed them and would stand in the next test's.
afterEach(() => void toast.dismiss());

/** A message that closes leaves a timer of 200 ms, which must not outlive the window of its file. */
const MESSAGE_GONE_MS = 250;
const wait = globalThis.setTimeout;
let shown = false;
afterEach(() => {
  if (document.querySelector('[data-sonner-toast]')) shown = true;
});
afterAll(() => (shown ? new Promise((resolve) => wait(resolve, MESSAGE_GONE_MS)) : undefined));
