// Tables that users may mistype in the ledger: all that is wrong is named at once, and nothing is computed from it.
import { expect, test } from 'vitest';
import { MTV_TARIFELERI } from '../../parametre/mtv-tariffs.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '../../parametre/seeds/index.ts';
import { gvTarifesi } from '../gelir/tariff.ts';
import { temelOranOf } from '../kurumlar/rates.ts';
import { kwOku, silindirEtiketi, tabloOku } from '../mtv/rows.ts';
import type { VergiAraci } from '../tools.ts';
import { VergiHesap } from './context.ts';

/** The built-in values, but for those given: they hold for the first half of 2026, and null takes a code out. */
function contextWith(arac: VergiAraci, changes: Record<string, string | null>) {
  // Null yields an empty list, which `flatMap` drops, so that code gets no new version.
  const changed = Object.entries(changes).flatMap(([code, value]) =>
    value
      ? {
          code,
          value,
          validFrom: '2026-01-01',
          validTo: '2026-06-30',
          basis: 'Deneme',
          status: 'ONAYLI' as const,
        }
      : [],
  );
  // Every built-in version of a changed code goes, whatever its dates. Outside the first half of
  // 2026 such a code therefore has no value at all.
  const defter = [...DEFAULT_LEGAL_PARAMETERS.filter(({ code }) => !(code in changes)), ...changed];
  return new VergiHesap(arac, { defter }, '2026-03-31');
}

const lacking = ({ p }: VergiHesap) => p.eksikListesi().map(({ code }) => code);

test('a vehicle tariff with a missing and a malformed row', () => {
  const h = contextWith('mtv', { MTV_I_03: null, MTV_I_05: '1600|1;2;3;4;5', MTV_I_06: '1600|-|1;2;3;4' });
  // One bad row makes the whole table null, yet reading goes on to the end, so the next check
  // finds all three codes.
  expect(tabloOku(h, MTV_TARIFELERI.I)).toBeNull();
  expect(lacking(h)).toEqual(['MTV_I_03', 'MTV_I_05', 'MTV_I_06']);
  // The motorcycle table rests on other codes and still reads in the same context.
  const rows = tabloOku(h, MTV_TARIFELERI.MOTOSIKLET) ?? [];
  expect(rows.map((row) => silindirEtiketi(rows, row))).toEqual([
    '250 cm³ ve aşağısı',
    '251 – 650 cm³',
    '651 – 1200 cm³',
    '1201 cm³ ve yukarısı',
  ]);
  // One unreadable part spoils the whole text: `85:1-4;x` gives no list, though its first part is
  // fine.
  expect(['85:1-4; -:5-8', '85:1-4;x', ''].map((text) => kwOku(text)?.length)).toEqual([
    2,
    undefined,
    undefined,
  ]);
});

test('income tax limits that don’t rise', () => {
  const h = contextWith('gelir', { GV_TARIFE_DILIM_3: '400000' });
  // Only the non-wage tariff fails; the wage tariff keeps its five brackets. Both must be read
  // before `lacking` is asked, since the reading is what records the code.
  expect([gvTarifesi(h, 'ucret')?.tarife.length, gvTarifesi(h, 'ucretDisi')]).toEqual([5, null]);
  expect(lacking(h)).toEqual(['GV_TARIFE_DILIM_3']);
});

test('a transitional rate holds only for the provisional periods that it covers', () => {
  const h = contextWith('geciciVergi', { KV_ORANI_GECICI_VERGI: '0.2' });
  // The changed rate ends on 2026-06-30. The March period falls within it and gets 0.2; the
  // September period, and a call without a period end, get the general 0.25.
  const rates = ['2026-03-31', '2026-09-30', undefined].map((end) =>
    temelOranOf(h, 'genel', end)?.value.toString(),
  );
  expect(rates).toEqual(['0.2', '0.25', '0.25']);
});
