/*
 * Checks whether notes receivable and payable carry a rediscount at the end of the period.
 * discountItem first looks for note balances, then asks lackOf about each side, and gathers the
 * gaps of both into one item. Where nothing is lacking, netExpense supplies the amount that was
 * booked. The amount of a missing discount is left unknown, since it depends on due dates that a
 * trial balance doesn't hold.
 */
import {
  creditSum,
  debitSum,
  groupFigure,
  isPositive,
  wasUsed,
} from '#shared/analiz/tablolar/lines/group-sum.ts';
import { figure } from '#shared/money/figure.ts';
import { formatTRY } from '#shared/text/display.ts';
import { CLOSING_CHECK_ACCOUNTS, CLOSING_CHECKLIST_ACCOUNTS } from '../accounts.ts';
import { type Impact, itemOf, unknownAmount } from '../item.ts';
import type { ChecklistInput, ChecklistItem } from '../records.ts';
import { withInterim } from '../texts.ts';

/**
 * Two account sets become one lookup; if both held the same key, the second would win.
 */
const accounts = { ...CLOSING_CHECK_ACCOUNTS.value, ...CLOSING_CHECKLIST_ACCOUNTS.value };
const item = itemOf('REESKONT');

export function discountItem({ lines, openingLines }: ChecklistInput, interim: boolean): ChecklistItem {
  const receivable = debitSum(lines, accounts.notesReceivable);
  const payable = creditSum(lines, accounts.notesPayable);
  const evidence = groupFigure(receivable, payable);
  if (!isPositive(receivable) && !isPositive(payable))
    return item('uygulanmaz', {
      message: 'Mizanda alacak veya borç senedi (121, 221, 321, 421) bakiyesi yok.',
      recommendation: 'Senetli alacak veya borç oluştuğunda dönem sonunda reeskontu değerlendirin.',
      evidence,
    });

  // Any use of the expense or income accounts (657 / 647) counts as this year's booking, and one
  // flag serves both sides.
  const isBooked = wasUsed(lines, [...accounts.discountExpense, ...accounts.discountIncome]);
  /** What is wrong with a discount; last year's own, which nobody took back or renewed, is none of this year's notes. */
  const lackOf = (sumOf: typeof creditSum, discount: readonly string[]) => {
    const sum = sumOf(lines, discount);
    if (!isPositive(sum)) return 'yok';
    // With 657 / 647 unused, a discount of 10.000 at the opening and 10.000 now is last year's; at
    // 12.000 now it passes. Without opening lines there is nothing to compare, and a positive
    // discount is accepted.
    const isOld = !isBooked && openingLines && sumOf(openingLines, discount).value.eq(sum.value);
    return isOld ? 'açılıştan beri değişmemiş' : null;
  };
  // The discount stands on the side opposite its notes: credit for receivables, debit for
  // payables. The result is false without notes, null when nothing is lacking, and else the text
  // that completes the message, so a plain truth test is enough below.
  const ofReceivable = isPositive(receivable) && lackOf(creditSum, accounts.notesReceivableDiscount);
  const ofPayable = isPositive(payable) && lackOf(debitSum, accounts.notesPayableDiscount);
  const lacking: string[] = [];
  if (ofReceivable)
    lacking.push(`alacak senetleri ${formatTRY(receivable.value)} için reeskont (122 / 222) ${ofReceivable}`);
  if (ofPayable)
    lacking.push(`borç senetleri ${formatTRY(payable.value)} için reeskont (322 / 422) ${ofPayable}`);
  if (lacking.length)
    return item('yapilmamis', {
      message: withInterim(`${lacking.join('; ')}.`, interim),
      recommendation:
        'Vadesi dönem sonundan sonraki senetler için reeskont hesaplayın (iskonto oranı ve kalan gün); alacak senedi reeskontu yapılırsa borç senedi reeskontu da zorunludur (VUK md. 285).',
      evidence,
      impact: {
        label: 'Reeskont farkı (alacak senedi: kârı azaltır; borç senedi: kârı artırır)',
        figure: unknownAmount(
          'Reeskont tutarı senet vadeleri ve iskonto oranıyla hesaplanır; mizanda vade bilgisi yoktur.',
          evidence.sources,
          'senet vadeleri',
        ),
      },
    });

  // Undefined when neither account was found; the message then drops its last part and itemOf
  // turns the impact into null.
  const impact = netExpense(lines);
  const booked = impact
    ? `; reeskont faiz gideri − geliri (657 − 647) ${formatTRY(impact.figure.value)}`
    : '';
  return item('yapilmis', {
    message: `Senet bakiyeleri için reeskont hesapları kullanılmış${booked}.`,
    recommendation: 'Reeskont hesabını senet vadeleri ve dönem sonu iskonto oranıyla kontrol edin.',
    evidence,
    impact,
  });
}

/**
 * An expense of 30.000 and an income of 12.000 give 18.000; a negative result means that the
 * income was greater.
 */
function netExpense(lines: ChecklistInput['lines']): Impact | undefined {
  const expense = debitSum(lines, accounts.discountExpense);
  const income = creditSum(lines, accounts.discountIncome);
  if (!expense.found && !income.found) return undefined;
  return {
    label: 'Reeskont net gideri (657 − 647)',
    figure: figure(expense.value.minus(income.value), [...expense.sources, ...income.sources], {
      unit: 'para',
    }),
  };
}
