/*
 * Gives `inPartsOfBank` one record and one bank movement per row and checks what becomes of the
 * record. “held” means that it took over the movement's account and day, “asked” that it came back
 * with `perhapsParts`, and “later” anything else. By default the debt falls due within the
 * statement's days and is noted after they end.
 */
import { expect, test } from 'vitest';
import { src } from '../../money/source-ref.ts';
import { inPartsOfBank } from './paid-in-parts.ts';

const rent = { title: 'Ocak kirası', counterparty: 'Mehmet Kaya' };
const invoice = { title: 'Fatura 12', counterparty: 'Demir Gıda A.Ş.' };
const abroad = { title: 'Invoice 12', counterparty: 'Müller Trading GmbH', currency: 'EUR' };
/**
 * Noted 36 days after the default due date, which turns a larger payment to the same party from a
 * match into a question.
 */
const late = { ...invoice, date: '2026-02-19', writtenAt: '2026-02-19T09:00:00.000Z' };

// Amounts decide as well as names: 1,010 against a recorded 1,000 is asked about although “ÖZ
// METAL” isn't the invoice's party, but 1,200 is not. Where the party is named, even 50,000
// against 30,000 is held, as one payment may settle several invoices.
test.each([
  [
    'held',
    'with late interest, to a name in its title',
    { title: 'Demir Gıda' },
    -1_000,
    -1_080,
    'DEMİR GIDA',
  ],
  ['held', 'less the tax kept back, without a name', rent, -25_000, -20_000, 'KİRA'],
  ['held', 'under its purpose alone', rent, -25_000, -20_000, 'KİRA ÖDEMESİ', ''],
  ['held', 'with another invoice', invoice, -30_000, -50_000, 'DEMİR GIDA'],
  ['held', 'in one order with others', invoice, -30_000, -500_000, 'TOPLU ÖDEME DOSYASI'],
  ['later', 'and wages were in one order', invoice, -30_000, -500_000, 'TOPLU MAAŞ'],
  ['asked', 'with another invoice, or is paid a month late', late, -30_000, -50_000, 'DEMİR GIDA'],
  ['later', 'and others were in one order a month before', late, -30_000, -500_000, 'TOPLU ÖDEME DOSYASI'],
  ['held', 'under a name that the bank spells otherwise', abroad, -42_350, -42_360, 'MUELLER TRDG'],
  ['held', 'less what the bank sold on its arrival', abroad, 20_000, 13_000, 'MULLER TRADING'],
  ['asked', 'or another firm was, in the same sum', invoice, -1_000, -1_010, 'ÖZ METAL'],
  ['asked', 'by an estimate', { title: 'Gümrük vergisi' }, -310_000, -322_118, 'GÜMRÜK 2534IM'],
  ['later', 'and another tax was before', { title: 'Gümrük vergisi' }, -310_000, -322_118, 'EMLAK VERGİSİ'],
  ['later', 'and another firm was before', invoice, -1_000, -1_200, 'ÖZ METAL'],
  ['later', 'and a rent was before', invoice, -1_000, -1_080, 'KİRA'],
  ['later', 'when it fell due', { ...invoice, dueDate: '2026-01-19' }, -30_000, -50_000, 'DEMİR GIDA'],
])(
  'what was noted days after the statement is %s: it was paid %s',
  (state, _, told, noted, moved, text, how = 'EFT') => {
    // Three days after the statement's last day, while the default due date and the movement lie
    // within its period.
    const date = '2026-01-19';
    // `told` follows the defaults so that a row can replace them; `amountMinor` comes after it and
    // so depends on `noted` alone.
    const money = {
      companyId: 'a',
      currency: 'TRY',
      bankId: null,
      bankAccountId: null,
      dueDate: '2026-01-14',
      date,
      writtenAt: `${date}T09:00:00.000Z`,
      withPapers: false,
      source: src('kayit', 'k', 'Kayıt'),
      ...told,
      amountMinor: BigInt(noted * 100),
    };
    const movement = {
      id: 'm',
      companyId: 'a',
      bankId: 'b',
      bankAccountId: 'h',
      accountLabel: '',
      standsAlone: false,
      currency: money.currency,
      txDate: '2026-01-14',
      amountMinor: moved * 100,
      text: `${how} ${text}`,
    };
    const days = { companyId: 'a', bankAccountId: 'h', periodStart: '2026-01-12', closingDate: null };
    const [found] = inPartsOfBank([money], () => [movement], [{ ...days, periodEnd: '2026-01-16' }], []);
    // The record's `date` becomes that of the movement, so the day on which it was entered has to
    // survive in `notedOn`.
    const isHeld = found?.bankAccountId === 'h' && found.date === movement.txDate && found.notedOn === date;
    // No result at all counts as “later” too.
    expect(isHeld ? 'held' : found?.perhapsParts ? 'asked' : 'later').toBe(state);
  },
);
