/*
 * Gives taxesToldOf one November payment beside October's listed taxes and a rent, and checks how
 * it splits the payment. A matching sum yields the duty on the return and the rent's tax; a wrong
 * sum or name leaves the payment out of the map.
 */
import { expect, test } from 'vitest';
import { taxesToldOf } from './taxes-told.ts';
import { costEntry, RULES_OF_2026 } from './testing/wage-costs.ts';

const RENT = costEntry('2026-10-05', 'DÜKKAN KİRASI', 20_000_00);

// From 13.934,25 the listed 7.994,55 and the duty of 939,70 leave 5.000, the tax on a rent of
// 20.000 net. 27.279,62 less 30 times 42,33 is 26.009,72.
test.each([
  ['Muhtasar 799455', 'MUHSGK ÖDEMESİ', 8_934_25, [939_70, 0]],
  ['Gelir vergisi 778598;Damga vergisi 20857', 'VERGİ TAHSİLATI', 8_934_25, [939_70, 0]],
  ['Stopaj 799455', 'MUHTASAR ÖDEMESİ', 13_934_25, [939_70, 5_000_00]],
  // Less the state's support for thirty days.
  ['SGK primi 2727962', 'SGK PRİM ÖDEMESİ', 26_009_72, [0, 0]],
  ['SGK primi 2727962;Muhtasar 145095', 'VERGİ SGK ÖDEMELERİ', 28_400_37, [939_70, 0]],
  ['SGK primi 2727962', 'SGK PRİM ÖDEMESİ', 26_100_00, undefined],
  ['Muhtasar 799455', 'MUHSGK ÖDEMESİ', 9_100_00, undefined],
  ['Muhtasar 799455', 'KDV ÖDEMESİ', 8_934_25, undefined],
  ['Elektrik 799455', 'MUHSGK ÖDEMESİ', 8_934_25, undefined],
] as const)(
  'a list’s “%s” and the return’s own costs are in “%s” of %i kuruş',
  (told, title, minor, beside) => {
    const listed = told.split(';').map((one) => {
      const [, name = '', amount] = /^(.+) (\d+)$/.exec(one) ?? [];
      return costEntry('2026-10-31', name, Number(amount));
    });
    const payment = costEntry('2026-11-26', title, minor);
    const paid = taxesToldOf([payment], [...listed, RENT], { '2026-10': RULES_OF_2026 }).get(payment);
    expect(paid && [paid.dutyMinor, paid.rentTaxMinor]).toEqual(beside);
  },
);
