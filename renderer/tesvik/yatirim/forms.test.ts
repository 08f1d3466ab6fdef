/*
 * Runs the certificate, spending and contribution forms without rendering them, and checks which
 * spendings of an imported list count as already known. The helper sent joins a form's opening
 * values with typed ones, reads them through the form's own fields and parses the payload with its
 * contract. The tests then compare either the messages per field or the parsed input. The last
 * test calls withoutKnown directly with rows and stored spendings.
 */
import { expect, test } from 'vitest';
import { defaultsOf, readForm } from '#kit/form/record-values.ts';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { CALENDAR_YEARS } from '#shared/sirket/periods/fiscal-year.ts';
import { certificateForm, diibForm, spendingForm } from './belge/forms.ts';
import { withoutKnown } from './belge/known-spendings.ts';
import { contributionForm } from './katki/forms.tsx';
import { periodOptions } from './katki/periods.ts';

const COMPANY = '01HZX3V5J8Q2K4M6N7P8R9S0TA';

/** What the form sends once its user has typed over what it opens with. */
function sent(
  { contract, fields, row, fixed, shape }: ContractForm,
  typed: Record<string, string | boolean>,
) {
  // Typed values come last so that they win over the defaults. The merged set also goes to fixed,
  // which lets a form derive a value from what the user chose.
  const values = { ...defaultsOf(fields, row ?? undefined), ...typed };
  const { errors, payload } = readForm(
    fields,
    values,
    contract.input,
    { ...(row && { id: row.id, version: row.version }), ...fixed?.(values) },
    shape,
  );
  // safeParse gives undefined data when the contract refuses the payload, so a toMatchObject check
  // on input fails instead of the helper throwing.
  return { errors, input: contract.input.safeParse(payload).data };
}

test('a certificate is sent as it is printed; what is missing is asked for by name', () => {
  const form = certificateForm(COMPANY);
  const typed = { certificateNo: '512', investmentMinor: '1.250.000', contributionRate: '25', region: '4' };
  expect(sent(form, typed).errors).toEqual({
    discountRate: 'Vergi indirim oranını belgedeki gibi yazın.',
  });
  // The end is one day before the start, the smallest step that must be refused.
  const dates = { startDate: '2026-03-02', endDate: '2026-03-01' };
  expect(sent(form, { ...typed, ...dates, discountRate: '60' }).errors).toEqual({
    endDate: 'Bitiş tarihi başlangıç tarihinden önce olamaz.',
  });
  // An end date without a start date passes, as there is nothing to compare it with. The typed
  // 1.250.000 becomes 125,000,000 minor units, and 25 percent becomes the text 0.250000.
  const { errors, input } = sent(form, { ...typed, discountRate: '60', endDate: '2026-03-02' });
  expect(errors).toEqual({});
  expect(input).toMatchObject({
    region: 4,
    investmentMinor: 1_250_000_00,
    contributionRate: '0.250000',
    usedContributionMinor: 0,
  });
  expect(sent(diibForm(COMPANY), { certificateNo: 'D1' }).input).toMatchObject({
    currency: 'USD',
    exportCommitmentMinor: 0,
  });
});

const certificate = { id: COMPANY, companyId: COMPANY, certificateNo: '512' };
const pool = { ...certificate, certificateId: COMPANY };

test('ticks become tags, and only other income tells of the investment period', () => {
  expect(
    sent(spendingForm(certificate), { amountMinor: '7,50', tag_vergi: false, tag_kdv: true }).input,
  ).toMatchObject({ amountMinor: 7_50, tags: ['kdv'] });
  // The box is ticked but no source is typed, so the form's default 'yatirim' applies and the tick
  // must be dropped. The next case changes the source alone and the tick survives.
  const use = { period: '2026-Q2', taxableBaseMinor: '900', investmentPeriod: true };
  expect(sent(contributionForm(pool, periodOptions(CALENDAR_YEARS)), use).input).toMatchObject({
    investmentPeriod: false,
  });
  expect(
    sent(contributionForm(pool, periodOptions(CALENDAR_YEARS)), { ...use, source: 'diger' }).input,
  ).toMatchObject({
    investmentPeriod: true,
  });
  expect(
    sent(contributionForm(pool, periodOptions(CALENDAR_YEARS)), { ...use, taxableBaseMinor: '0' }).errors,
  ).toEqual({
    taxableBaseMinor: 'Dönem matrahını yazın.',
  });
});

test('a list of invoices brings no spending again that was typed or imported before', () => {
  const row = (aciklama: string, fatura: string) => ({
    typed: { tarih: '2026-02-10', tutar: '1000000', aciklama, fatura },
  });
  // The amount matches the rows' tutar digit for digit and the day is the same, so the cases below
  // differ in description and invoice number alone.
  const spent = (description: string | null) => ({
    spentOn: '2026-02-10',
    amountMinor: 1_000_000,
    description,
  });
  // Two machines with the same name, day and amount, told apart by the last digit of the invoice
  // number.
  const [first, second] = [row('Tezgâh', 'ABC2026000000123'), row('Tezgâh', 'ABC2026000000124')];
  // A known spending without a number takes away one row, here the first. One with a number takes
  // the row bearing it, whatever the letter case or the machine's name, and a number found on
  // neither row removes nothing.
  for (const [known, left] of [
    ['Dokuma tezgâhı', [second]],
    ['Tezgâh abc2026000000124', [first]],
    ['Tezgâh ABC2026000000999', [first, second]],
    // A later list calls the machine otherwise.
    ['Dokuma tezgâhı · ABC2026000000123', [second]],
  ] as const)
    expect(withoutKnown([first, second], [spent(known)])).toEqual(left);
  // Neither spending has a number, so each accounts for one row and both rows go, even though one
  // has no description.
  expect(withoutKnown([first, second], [spent(null), spent('Tezgâh')])).toEqual([]);
  // A list without numbers whose import was cancelled.
  expect(withoutKnown([row('Tezgâh', ''), row('Pres', '')], [spent('Tezgâh')])).toEqual([row('Pres', '')]);
  // Another machine of the same invoice: the one that is known stands for itself.
  const another = row('Kompresör', 'ABC2026000000123');
  // The third argument holds a row that the imported spending already accounts for. That spending
  // is thereby used up and cannot also remove the compressor, which shares its invoice, day and
  // amount.
  const imported = [spent('Tezgâh · ABC2026000000123')];
  expect(withoutKnown([another], imported, [first])).toEqual([another]);
});
