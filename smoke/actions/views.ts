import type { MainWindow } from '#shell/types.ts';
import { afterPaint, setDark, settle } from '../probes.ts';
import { MIN_WINDOW } from '../screen-pass.ts';

export type ViewName = 'acik' | 'koyu' | 'min';
const VIEWS: readonly ViewName[] = ['acik', 'koyu', 'min'];

/** Looks at what is open in both themes and in the smallest window, or only in some of these views. */
export async function inEachView(
  window: MainWindow,
  look: (view: ViewName) => Promise<void>,
  views: readonly ViewName[] = VIEWS,
): Promise<void> {
  const size = await window.size();
  for (const view of views) {
    await setDark(window, view === 'koyu');
    if (view === 'min') await window.setSize(MIN_WINDOW);
    await settle(window);
    await afterPaint(window);
    await look(view);
  }
  await window.setSize(size);
}
