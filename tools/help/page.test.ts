// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('a topic opened after a search takes back the number of what was found', async () => {
  // The page reads its address, articles and globals while it is being imported, so all of this
  // must be set up first.
  history.replaceState(null, '', '?embed=1');
  document.body.innerHTML = '<article id="a">KDV</article><article id="b">KDV iadesi</article>';
  vi.stubGlobal('scrollTo', () => {});
  vi.stubGlobal('CSS', { highlights: new Map() });
  vi.stubGlobal('Highlight', class {});
  const answer = vi.spyOn(window, 'postMessage').mockImplementation(() => {});
  await import('./page.ts');
  // In a window without a frame, parent is the window itself, so this source is accepted and the
  // spy sees the answer.
  dispatchEvent(new MessageEvent('message', { data: { yardimAra: 'kdv' }, source: window }));
  expect(answer).toHaveBeenLastCalledWith({ yardimBulunan: 2 }, '*');
  location.hash = '#konu=b';
  // The hashchange event comes later, hence the wait.
  await vi.waitFor(() => expect(answer).toHaveBeenLastCalledWith({ yardimBulunan: null }, '*'));
});
