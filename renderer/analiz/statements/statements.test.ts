/*
 * Checks the logic behind the statements screen without drawing it: how stored preferences and the
 * address combine, which rows remain visible, and which sentences the cash flow note is made of.
 * Preferences go through the real `localStorage`, while the rows and tables are built by small
 * helpers.
 */
import { beforeEach, expect, test } from 'vitest';
import type { FormalTableDto } from '#shared/contracts/analiz/analiz-resmi.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { msugtCashflowNote } from './msugt-note.ts';
import { initialPrefs, storePrefs } from './preferences.ts';
import { gorunenSatirlar } from './visible-rows.ts';

// Preferences outlive a test in this storage, so each one has to start from an empty store.
beforeEach(() => localStorage.clear());

test('a view that its tab no longer offers falls back, key by key; the address wins where the tab offers it', () => {
  // `kalkan-gorunum` is not among the views of the balance sheet, so that key alone should fall
  // back to its default.
  storePrefs({
    bilanco: 'kalkan-gorunum',
    gelir: 'rapor',
    nakit: null,
    altHesaplar: true,
    sifirGizle: false,
  });
  const stored = { bilanco: 't-bilanco', gelir: 'rapor', nakit: null, altHesaplar: true, sifirGizle: false };
  expect(initialPrefs('gelir', undefined)).toEqual(stored);
  expect(initialPrefs('gelir', 'tekduzen-gelir')).toEqual({ ...stored, gelir: 'tekduzen-gelir' });
  // `msugt` is a view of the cash flow tab, not of the income statement, so the stored `rapor`
  // stays.
  expect(initialPrefs('gelir', 'msugt')).toEqual(stored);
  localStorage.clear();
  // With nothing stored, the defaults for the two switches apply.
  expect(initialPrefs('bilanco', undefined)).toMatchObject({ altHesaplar: false, sifirGizle: true });
});

const amount: FigureDto = { value: '5', status: 'kesin', sources: [] };
/**
 * A figure without a value, which differs from having no figure at all; the note's cases below
 * rely on that difference.
 */
const waiting: FigureDto = { value: null, status: 'eksik', sources: [] };

test('an empty group is hidden unless it has accounts; accounts show on demand', () => {
  const line = (
    key: string,
    kind: 'grup' | 'hesap',
    parentKey: string | null,
    current: FigureDto | null,
  ) => ({
    key,
    kind,
    parentKey,
    current,
    previous: null,
  });
  // `hesapli` has no amount of its own but has account 100 beneath it, while `bos` has neither.
  const rows = [
    line('bos', 'grup', null, null),
    line('dolu', 'grup', null, amount),
    line('hesapli', 'grup', null, null),
    line('100', 'hesap', 'hesapli', amount),
  ];
  const keys = (altHesaplar: boolean, sifirGizle: boolean) =>
    gorunenSatirlar(rows, { altHesaplar, sifirGizle }).map(({ key }) => key);
  // The arguments are, in order, showing accounts and hiding empty groups. `hesapli` stays
  // although its account isn't shown.
  expect(keys(false, true)).toEqual(['dolu', 'hesapli']);
  expect(keys(true, true)).toEqual(['dolu', 'hesapli', '100']);
  expect(keys(false, false)).toEqual(['bos', 'dolu', 'hesapli']);
});

// A waiting opening amount means there is no previous balance sheet, which gets its own sentence.
// A null opening gets none, so the sentence on the closing cash follows directly after the first.
test.each([
  [waiting, amount, /^Dönem içi .* Önceki dönem bilançosu olmadığı .* Dönem sonu nakit .* Yaklaşık akış/],
  [amount, amount, /^Dönem içi .* Dönem başı ve dönem sonu nakit .* Yaklaşık akış/],
  [null, amount, /yazıldı\. Dönem sonu nakit/],
])('the note of the cash flow table says what could be filled', (opening, closing, expected) => {
  const row = (key: string, current: FigureDto | null) => ({
    key,
    code: key,
    label: '',
    kind: 'kalem' as const,
    depth: 0,
    deduction: false,
    main: true,
    header: false,
    bridge: null,
    parentKey: null,
    current,
    previous: null,
    note: null,
  });
  // Row `B1` is the only one besides opening and closing cash, and it is waiting, so each case
  // begins with the sentence on missing movements. `available` and `reason` play no part once
  // there are sentences.
  const table: FormalTableDto = {
    code: 'nakit',
    title: '',
    basis: '',
    available: false,
    reason: null,
    notes: [],
    rows: [row('A', opening), row('B1', waiting), row('D', closing)],
  };
  expect(msugtCashflowNote(table)).toMatch(expected);
});
