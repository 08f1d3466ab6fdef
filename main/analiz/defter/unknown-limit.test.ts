/*
 * Checks the warnings of a café's book for 2045, a year whose limits aren't known. Each case lists
 * a few entries and a pattern for the warnings; the test creates a company and a period, stores
 * the entries and reads the summary back.
 */
import { expect, test } from 'vitest';
import type { BookEntryKind } from '#shared/analiz/defter/entries.ts';
import { testCore } from '../../testing/test-core.ts';

/**
 * Amounts are whole lira; an entry without a day is dated 31 January 2045.
 */
type Typed = readonly [description: string, kind: BookEntryKind, lira: number, day?: string];

// Most patterns look for a text. The last two begin with ^(?!.*iki kez) and pass only if the words
// 'iki kez' occur nowhere, so they guard against a false warning of double counting.
test.each<[string, Typed[], told: RegExp]>([
  ['a machine', [['Espresso makinesi', 'gider', 96_000]], /Espresso makinesi.* 2045 sınırı henüz bilinmiyor/],
  ['a hired car', [['Binek araç kirası', 'gider', 70_000]], /Araç kirasının tamamı.* 2045 sınırı henüz/],
  ['the book itself', [['Mal alımı', 'emtia_alis', 9_000_000]], /VUK md. 177.* 2045 sınırı henüz/],
  [
    'premiums less the state’s support',
    [
      ['Garson ücreti', 'gider', 50_000],
      ['SGK prim ödemesi', 'gider', 16_875],
    ],
    /7\.500,00 ₺ iki kez/,
  ],
  [
    'premiums of net wages that were raised since',
    [
      ['Garson maaşı', 'gider', 56_151],
      ['SGK primi', 'gider', 24_277, '2045-02-26'],
      ['Garson maaşı', 'gider', 71_400, '2045-02-28'],
    ],
    /^(?!.*iki kez)/,
  ],
  [
    'the premium of a December that no book has',
    [
      ['Garson SGK', 'gider', 20_000, '2045-01-26'],
      ['Garson maaşı', 'gider', 56_151],
    ],
    /^(?!.*iki kez)/,
  ],
])('a year whose limits aren’t known yet warns by those of the last one: %s', async (_, entries, told) => {
  const core = await testCore({ now: '2045-03-03T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'KAF', name: 'Kafe', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const { id: companyId } = await owner.call('companies.create', { ...card, naceCode: '56.30.02' });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2045, interimMonths: 12 });
  // Turns the short form into full inputs: lira become minor units, and VAT and withholding are 0,
  // so that only description, kind, amount and day differ.
  const rows = entries.map(([description, kind, lira, entryDate = '2045-01-31']) => ({
    entryDate,
    kind,
    description,
    documentType: 'diger' as const,
    amountMinor: lira * 100,
    vatRate: '0',
    vatMinor: 0,
    withholdingMinor: 0,
    collected: true,
  }));
  await owner.call('defter.kayitEkle', { companyId, periodId, rows });
  const { summary } = await owner.call('defter.ozet', { companyId, periodId });
  // Joined into one line, because a dot in a pattern doesn't match a line break and the negative
  // patterns have to see the whole text.
  expect(summary?.warnings.join(' ')).toMatch(told);
});
