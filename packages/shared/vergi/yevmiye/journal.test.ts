/*
 * Checks the journal from amounts to printed sections. Most cases feed small hand-made definitions
 * through buildJournal and look at the proposals that survive, while the rules of the check itself
 * are tried on bare entries. One case runs a real tax calculation through the dispatcher, to see
 * that the account, date and amount arrive in the entry. Expected debits and credits are in kuruş,
 * though the amounts are given in lira.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import { estimated, missing, partial } from '../../money/figure.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '../../parametre/seeds/index.ts';
import { CALENDAR_YEARS } from '../../sirket/periods/fiscal-year.ts';
import { inLira } from '../hesap/inputs.ts';
import { vergiYevmiyesi } from '../kayitlar/dispatch.ts';
import { hesaplaMtv } from '../mtv/mtv.ts';
import { vergiHesapIstegiSchema } from '../requests.ts';
import { eksikTutar, farkTutar, toplamTutar, tutarDeger, tutarOf } from './amounts.ts';
import { alacak, ayinSonGunu, borc, borcAlacak, buildJournal, type JournalEntryDefinition } from './build.ts';
import { chosen, combinations, JOURNAL_CHOICES, parseSelections, selectJournalEntries } from './choices.ts';
import { type JournalEntryProposal, verifyJournalProposal } from './proposal.ts';
import { journalReportSections } from './report-sections.ts';

/**
 * Valid in every field that the check reads besides the lines, so a case fails only for what it
 * changes itself.
 */
const head = { key: 'a', title: 'Deneme', description: 'Kayıt.', date: '2026-03-31', basis: 'VUK.' };
const tl = (value: string) => tutarDeger(value, 'Tutar');
/**
 * Runs a single definition through the whole build; the second argument overrides fields of the
 * head, such as the date.
 */
const built = (lines: JournalEntryDefinition['lines'], more: Partial<JournalEntryDefinition> = {}) =>
  buildJournal([{ ...head, lines, ...more }]);

test('an amount keeps the weakest status, or the first reason why it is missing', () => {
  const guess = tutarOf(estimated('10.005'), 'Tahmin');
  // The estimate of 10.005 counts as 10.01, so 3 less that is -7.01, and the difference is an
  // estimate because one of its parts is.
  expect(farkTutar('Fark', tl('3'), guess)).toMatchObject({ value: D('-7.01'), status: 'tahmini' });
  expect(tutarOf(partial(5, [], ['kur']), 'Kısmi', 'yok')).toMatchObject({ value: null, status: 'kismi' });
  // Two of the three parts are missing, and the reason carries the label of the first of them.
  expect(
    toplamTutar('Toplam', guess, tutarOf(missing('Oran yok.'), 'Stopaj'), eksikTutar('KDV', 'yok')),
  ).toMatchObject({
    value: null,
    reason: 'Stopaj: Oran yok.',
  });
});

const line = (debit: number | null, credit: number | null, account = '770') => ({
  account,
  name: 'Ad',
  debit,
  credit,
});

// Each row gives the fields to change and a fragment of each expected message, in order. Where a
// line is faulty no message about the balance is expected, because totals are compared only once
// everything else holds.
test.each<[Partial<JournalEntryProposal>, string[]]>([
  [{ lines: [line(1, null, '120.01.A'), line(null, 1)] }, []],
  [{ lines: [line(5, null)] }, ['en az iki satırdan']],
  [{ lines: [line(5, 5), line(null, null)] }, ['1. satırda borç', '2. satırda borç']],
  [
    { lines: [line(12.5, null), line(null, -500, '77')] },
    ['1. satırın tutarı', 'geçersiz: "77"', '2. satırın tutarı'],
  ],
  [{ lines: [line(5, null), line(null, 4)], date: null }, ['Kayıt tarihi']],
  [{ lines: [line(1005, null), line(null, 4)] }, ['borç toplamı 1005 kuruş, alacak toplamı 4 kuruş']],
])('the check of %j', (entry, found) => {
  // The entry is spread last, so a row can replace the date with null as well as the empty lines.
  const messages = verifyJournalProposal({ ...head, lines: [], ...entry }).map(({ message }) => message);
  // Comparing whole lists also fails on a surplus message, which a search for each fragment would
  // miss.
  expect(messages).toEqual(found.map((text) => expect.stringContaining(text)));
});

test('an undated entry is proposed, but only when it balances', () => {
  // The zero line on 191 has to disappear: left in, it would fail as an amount that isn't positive
  // and take the entry with it.
  const lines = (credit: string) => () => [
    borc('950', tl('7.25')),
    borc('191', tl('0')),
    alacak('951', tl(credit)),
  ];
  expect(built(lines('7.25'), { date: null })).toMatchObject([{ lines: [{ debit: 725 }, { credit: 725 }] }]);
  // One kuruş of difference, 725 against 726, is enough to leave nothing.
  expect(built(lines('7.26'), { date: null })).toEqual([]);
  expect(built(() => borcAlacak('770', '360', tl('0')))).toEqual([]);
});

test('a missing amount leaves a note that names it once', () => {
  const entries = built(() => borcAlacak('691', '370', eksikTutar('Vergi', 'oran yok')));
  expect(entries).toMatchObject([{ lines: [], warnings: ['Tutar eksik — Vergi: oran yok.'] }]);
  // Index 0 is the introduction, so the warning of the first entry stands at index 1.
  expect(journalReportSections(entries)[1]).toMatchObject({
    level: 'uyari',
    title: 'Madde 1 · Deneme · 31.03.2026',
    messages: ['Tutar eksik — Vergi: oran yok.'],
  });
});

test('selections pick one variant; what is no option any more falls back to the default', () => {
  // One variant arises for each of the five accounts of giderYeri, and the selection has to leave
  // exactly one of them.
  const variants = built((s) => borcAlacak(chosen(s, 'giderYeri'), '360', tl('9')), {
    choices: ['giderYeri'],
  });
  const debited = (giderYeri: string) =>
    selectJournalEntries(variants, { giderYeri }).map(({ lines }) => lines[0]?.account);
  expect([debited('760'), debited('999')]).toEqual([['760'], ['770']]);
  expect(
    combinations(['kidemYontemi', 'taksitYonu'])
      .map((s) => Object.values(s).join())
      .slice(0, 3),
  ).toEqual(['gider,alis', 'gider,satis', '372,alis']);
  expect(() => combinations(['yok'])).toThrow('Tanımsız yevmiye tercihi: yok');
  // Only the first pair survives: "1" is no option of mdvHesabi, and "yok" is no choice.
  expect(parseSelections('{"giderYeri":"760","mdvHesabi":"1","yok":"770"}')).toEqual({ giderYeri: '760' });
  expect(['', '[', '["770"]', 'null'].map(parseSelections)).toEqual([{}, {}, {}, {}]);
});

test('every account on offer has a name, without which its variant would vanish', () => {
  const labels = Object.values(JOURNAL_CHOICES).flatMap(({ options }) => options.map(({ label }) => label));
  // Finds labels that consist of a code alone, as accounts would write them for a nameless
  // account. A method label such as "689 hesabında" has text after the number and doesn't match.
  expect(labels.filter((label) => /^\d+ ?$/.test(label))).toEqual([]);
});

test('an aircraft’s tax is not deductible either, unless it is used commercially, nor due before its registration', () => {
  const istek = vergiHesapIstegiSchema.parse({
    arac: 'mtv',
    girdi: { tur: 'havaTasiti', hesapYili: 2026, modelYili: 2026, tescilTarihi: '2026-08-03' },
  });
  // Narrows the parsed union, so that girdi has the type that the calculation takes.
  if (istek.arac !== 'mtv') throw new Error('mtv');
  const tariff = {
    code: 'MTV_IV_01',
    value: '-|900;700;500;400',
    validFrom: '2026-01-01',
    basis: '',
    status: 'ONAYLI',
  } as const;
  // The tariff is added to the default parameters for this test only, which fixes the amount
  // expected below.
  const sonuc = hesaplaMtv(
    { ...inLira(istek.girdi), tasitDegeri: '0' },
    { defter: [...DEFAULT_LEGAL_PARAMETERS, tariff] },
  );
  // Without selections each choice resolves to its default, so the entry is the variant shown
  // first to a new user.
  const [entry] = selectJournalEntries(vergiYevmiyesi(istek, sonuc, CALENDAR_YEARS, 'bilanco'));
  // The debit of 45,000 kuruş is 450 lira, and the date is the day of registration from the
  // request.
  expect([entry?.date, entry?.lines[0]?.account, entry?.lines[0]?.debit]).toEqual([
    '2026-08-03',
    '689',
    45_000,
  ]);
  expect(entry?.assumptions?.[0]).toContain('Ticari maksatla kullanılanlar');
});

test('the last day of a month', () => {
  // Covers a leap year, the turn of the year, a month that doesn't exist and a month without its
  // leading zero.
  expect(['2024-02', '2025-12', '2025-13', '2025-1'].map(ayinSonGunu)).toEqual([
    '2024-02-29',
    '2025-12-31',
    null,
    null,
  ]);
});
