import { useOranKatalogu } from './catalog.ts';
import type { RatioScope } from './info-window.tsx';
import { OranAdi } from './oran-adi.tsx';
import { splitByRatioNames } from './split-by-ratio-names.ts';

/** Running text in which the names of ratios are links. */
export function OranliMetin({ text, ...scope }: RatioScope & { text: string }) {
  const ratios = [...useOranKatalogu()].map(([code, name]) => ({ code, name }));
  return splitByRatioNames(text, ratios).map((part, index) =>
    part.code === null ? (
      part.text
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: a name may stand twice, and only its place tells them apart
      <OranAdi key={index} code={part.code} {...scope}>
        {part.text}
      </OranAdi>
    ),
  );
}
