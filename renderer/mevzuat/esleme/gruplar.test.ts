/*
 * Checks how etkileriGrupla gathers a flat list of impacts by change and then by target, and which
 * impact it puts forward for each change.
 */
import { expect, test } from 'vitest';
import type { EtkiDto } from '#shared/contracts/mevzuat/esleme.ts';
import { etkileriGrupla } from './gruplar.ts';

/**
 * The cast permits an incomplete object; fields beyond these four are undefined at run time.
 */
const etki = (olayAnahtari: string, hedefKod: string, durum: EtkiDto['durum']) =>
  ({ olayAnahtari, hedefKod, hedefTur: 'parametre', durum }) as EtkiDto;

test('the impacts of a change stand together where it first appears, under the state that needs somebody most', () => {
  const groups = etkileriGrupla([
    etki('kart:1', 'A', 'ilgisiz'),
    etki('kart:2', 'A', 'parametre_guncellendi'),
    etki('kart:1', 'B', 'incelendi'),
    etki('kart:1', 'A', 'ilgisiz'),
    etki('kart:2', 'B', 'ilgisiz'),
  ]);
  // In kart:1 target A occurs twice and B once, hence [2, 1].
  expect(
    groups.map(({ anahtar, baskin, ogeler }) => [
      anahtar,
      baskin.durum,
      ogeler.map((oge) => oge.etkiler.length),
    ]),
  ).toEqual([
    ['kart:1', 'incelendi', [2, 1]],
    ['kart:2', 'parametre_guncellendi', [1, 1]],
  ]);
});
