/*
 * Checks how the ledger's uses are split around a period, and how the dates and overrides of a
 * certificate become the input for deriving its regime. Both work on plain objects, without a
 * database. The amounts are distinct primes, so a wrong sum shows which record slipped in.
 */
import { expect, test } from 'vitest';
import { rejimGirdisi } from '../../../vergi/tesvik/regime-input.ts';
import { type StoredUse, zincirOzeti } from './chain-summary.ts';

/**
 * The base is ten times the contribution, so mixing up the two fields would show.
 */
const use = (period: string, amount: number, changes: Partial<StoredUse> = {}): StoredUse => ({
  period,
  source: 'yatirim',
  status: 'aktif',
  taxableBaseMinor: amount * 10,
  usedContributionMinor: amount,
  ...changes,
});

test('a year’s chain ends before the period, and the year itself comes last', () => {
  const uses = [
    use('2024', 3),
    use('2025-Q1', 5),
    use('2025-Q1', 7, { source: 'diger' }),
    use('2025-Q2', 11),
    use('2025', 13),
    use('2023', 17, { status: 'iptal' }),
  ];
  // The second quarter is not before itself, so the chain holds 5 and 7 only. The cancelled use of
  // 2023 counts nowhere, which makes 2024 the first year.
  expect(zincirOzeti(uses, 2025, '2025-Q2')).toEqual({
    oncekiYillar: { yatirim: 3, diger: 0 },
    zincir: { yatirimKullanim: 5, digerKullanim: 7, yatirimMatrah: 50, digerMatrah: 70, kayitSayisi: 2 },
    mevcutKayitDonemleri: ['2025', '2025-Q2'],
    ilkKullanimYili: 2024,
  });
  // The whole year comes after its quarters: 5, 7 and 11 precede it.
  expect(zincirOzeti(uses, 2025, '2025').zincir.kayitSayisi).toBe(3);
});

const certificate = {
  applicationDate: '2025-01-02',
  issueDate: '2025-03-04',
  revisionDate: null,
  completionVisaDate: '2026-05-06',
};
const terms = {
  investmentStartDate: '2025-02-01',
  partialOperationDate: null,
  fullOperationDate: null,
  regimeOverride: 'eski',
  asgariOverride: null,
  overrideReason: 'Eski belge',
} as const;

test('a calculation’s own choice needs its own reason; its dates go before the stored ones', () => {
  expect(rejimGirdisi({ certificate, terms: null })).toMatchObject({
    yatirimBaslangicTarihi: null,
    tamamlamaTarihi: '2026-05-06',
    gecersizKilma: null,
  });
  expect(rejimGirdisi({ certificate, terms }).gecersizKilma).toEqual({
    yeniRejim: false,
    asgariBelge: null,
    gerekce: 'Eski belge',
  });
  // The stored reason belongs to the stored override, so a new choice without its own leaves the
  // reason empty.
  expect(
    rejimGirdisi({ certificate, terms }, { rejimAsgari: true, belgeTarihi: '2025-04-05' }),
  ).toMatchObject({
    basvuruTarihi: '2025-01-02',
    belgeTarihi: '2025-04-05',
    yatirimBaslangicTarihi: '2025-02-01',
    gecersizKilma: { yeniRejim: false, asgariBelge: true, gerekce: '' },
  });
});
