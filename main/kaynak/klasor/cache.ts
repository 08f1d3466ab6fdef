// What was read out of a root's files stays known for as long as their size and time stay the same.
import { mkdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { z } from 'zod';
import { type AdayDosya, type DosyaOzeti, dosyaOzetiSchema } from '#shared/kaynak/klasor/dosya-ozeti.ts';
import { replaceFile } from '../../files/replace-file.ts';
import { dosyaKimligi } from './find-files.ts';
import { ACILAMADI } from './read-file.ts';

/** A new way of reading cards, books or employees needs a new number: what was read before is then read again. */
const ZIRVE_ONBELLEK_SURUMU = 4;

const cacheSchema = z.object({
  surum: z.literal(ZIRVE_ONBELLEK_SURUMU),
  girdiler: z.record(
    z.string(),
    z.object({ boyutBayt: z.number(), degisimMs: z.number(), ozet: dosyaOzetiSchema }),
  ),
});

const onbellekYolu = (dataDir: string, root: string) =>
  join(dataDir, 'zirve-klasor', `${dosyaKimligi(root)}.json`);

/** A missing, damaged or outdated cache is an empty one. */
function entriesIn(path: string): z.output<typeof cacheSchema>['girdiler'] {
  try {
    return cacheSchema.parse(JSON.parse(readFileSync(path, 'utf8'))).girdiler;
  } catch {
    return {};
  }
}

export function onbellekOku(
  dataDir: string,
  root: string,
  files: readonly AdayDosya[],
): Map<string, DosyaOzeti> {
  const entries = entriesIn(onbellekYolu(dataDir, root));
  const summaries = new Map<string, DosyaOzeti>();
  for (const { id, yol, boyutBayt, degisimMs } of files) {
    const entry = entries[id];
    if (entry?.boyutBayt === boyutBayt && entry.degisimMs === degisimMs && entry.ozet.durum !== 'bekliyor')
      summaries.set(id, { ...entry.ozet, yol });
  }
  return summaries;
}

export function onbellekYaz(
  dataDir: string,
  root: string,
  files: readonly AdayDosya[],
  summaries: ReadonlyMap<string, DosyaOzeti>,
): void {
  const path = onbellekYolu(dataDir, root);
  const girdiler = entriesIn(path);
  for (const { id, boyutBayt, degisimMs } of files) {
    const ozet = summaries.get(id);
    if (ozet && ozet.durum !== 'bekliyor' && ozet.neden !== ACILAMADI)
      girdiler[id] = { boyutBayt, degisimMs, ozet };
  }
  mkdirSync(dirname(path), { recursive: true });
  replaceFile(path, Buffer.from(JSON.stringify({ surum: ZIRVE_ONBELLEK_SURUMU, girdiler })));
}
