/*
 * Turns the stored JSON of one saved credit trial into a loan for the plan, or into a Turkish
 * sentence that tells why it can't be one. Both texts are parsed and checked against a schema
 * before a field is read. The checks then run from the wrong kind of record over an unreadable one
 * and a fee that uses up the loan to an empty schedule. Each refusal returns a null loan with its
 * problem, and success returns the loan with a null problem.
 */
import { z } from 'zod';
import { isIsoDate } from '../dates/iso-date.ts';
import { toMinor } from '../money/minor.ts';
import { readDecimal } from '../text/display.ts';
import { parseJson } from '../wire/parse-json.ts';
import type { PlanLoan } from './scenario.ts';

const inputsSchema = z.object({
  currency: z.string(),
  amountMinor: z.int(),
  startDate: z.string().refine(isIsoDate),
  termMonths: z.int().nullish(),
  upfrontFeeMinor: z.int(),
});

const resultSchema = z.object({
  rows: z.array(
    z.object({
      dueDate: z.string().refine(isIsoDate),
      total: z.string().refine((text) => readDecimal(text) !== null),
    }),
  ),
});

export interface LoanConversion {
  title: string;
  currency: string;
  amountMinor: number;
  startDate: string;
  termMonths: number;
  installmentCount: number;
  loan: PlanLoan | null;
  /** Why the trial can't serve as a loan. */
  problem: string | null;
}

interface SavedTrial {
  id: string;
  companyId: string;
  tool: string;
  title: string;
  inputsJson: string;
  resultJson: string;
}

/** A saved credit trial as a loan that the plan can add. */
export function loanFromTrial({
  id,
  companyId,
  tool,
  title,
  inputsJson,
  resultJson,
}: SavedTrial): LoanConversion {
  // Before the inputs are parsed just the title is known, so an early refusal carries an empty
  // currency and zeros.
  const unread = {
    title,
    currency: '',
    amountMinor: 0,
    startDate: '',
    termMonths: 0,
    installmentCount: 0,
    loan: null,
  };
  if (tool !== 'kredi_denemesi') return { ...unread, problem: 'Bu kayıt bir kredi denemesi değil.' };
  // A failed safeParse leaves data undefined, so bad inputs and a bad result meet in the one check
  // below.
  const inputs = inputsSchema.safeParse(parseJson(inputsJson)).data;
  const result = resultSchema.safeParse(parseJson(resultJson)).data;
  if (!inputs || !result)
    return {
      ...unread,
      problem:
        'Kredi denemesi kaydı okunamadı; denemeyi Mevzuat > Hesaplayıcılar > Kredi Denemesi ekranında yeniden kaydedin.',
    };

  const { currency, amountMinor, startDate } = inputs;
  // Rows whose total isn't above zero are dropped, so installmentCount can be lower than the
  // number of stored rows.
  const installments = result.rows
    .map(({ dueDate, total }) => ({ dueDate, amountMinor: toMinor(total) }))
    .filter((row) => row.amountMinor > 0n);
  // From here on a refusal can still show the amount, the dates and the count.
  const read = {
    ...unread,
    currency,
    amountMinor,
    startDate,
    termMonths: inputs.termMonths ?? 0,
    installmentCount: installments.length,
  };
  // Both operands passed z.int(), so their difference has no fraction, on which BigInt would
  // throw. 1000000 less a fee of 15000 gives 985000n; a fee equal to the amount gives 0n and is
  // refused too.
  const netProceedsMinor = BigInt(amountMinor - inputs.upfrontFeeMinor);
  if (netProceedsMinor <= 0n)
    return { ...read, problem: 'Peşin masraf kredi tutarını aşıyor; net kullanım tutarı yok.' };
  if (!installments.length) return { ...read, problem: 'Kredi denemesinde taksit çizelgesi yok.' };
  return {
    ...read,
    loan: {
      id,
      companyId,
      label: title,
      currency,
      amountMinor: BigInt(amountMinor),
      startDate,
      netProceedsMinor,
      installments,
    },
    problem: null,
  };
}
