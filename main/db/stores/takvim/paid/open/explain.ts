// For which taxes a company's payments are where their words don't tell.
import { isPaidLate, isPaidLateWithWages, isRoundedUpLate } from '../../asked-sums.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { Instalment } from '../asked/halves.ts';
import { always, isInTime, isMovedSince, isUntilLastDay, type OpenTaxes } from './open-taxes.ts';
import { payCorrections } from './ways/corrections.ts';
import { payInTime } from './ways/in-time.ts';
import { payWithSurcharge } from './ways/late.ts';
import { payLateParts } from './ways/late-parts.ts';
import { payMonthsInPlace, payMonthsInTurn } from './ways/months.ts';
import { payNamedDuties } from './ways/named-duties.ts';
import { payNamedLate } from './ways/named-late.ts';
import { payOnceMore } from './ways/once-more.ts';
import { payBothSlips, payOtherVat, paySecondHalves, paySeveral } from './ways/other-taxes.ts';
import { payParts } from './ways/parts.ts';
import { payLastRests, payRests } from './ways/rests.ts';
import { payWithEarlier } from './ways/together.ts';
import { paySlips, payWholeYears } from './ways/whole-slips.ts';
import { payWithPremiums } from './ways/with-premiums.ts';
import { payWithWages } from './ways/with-wages.ts';
import { payWithheldInTurn } from './ways/withheld-in-turn.ts';

/**
 * Each payment goes to the tax that it proves best: just as much in time before what is late, and that before a sum about as
 * much. What is just one slip's tells which month a payment without one is for.
 */
export function explainPayments(
  open: OpenTaxes,
  instalmentOf: (deadline: TaxDeadlineRow) => Instalment,
): void {
  paySlips(open, 'withDuty', 1, isInTime(open));
  paySlips(open, 'withDuty', Infinity, isInTime(open));
  payWholeYears(open, instalmentOf);
  payRests(open, isInTime(open));
  payNamedDuties(open);
  paySlips(open, 'just', 1, always(open));
  payInTime(open);
  payCorrections(open);
  payWithheldInTurn(open);
  payNamedLate(open);
  payWithEarlier(open, 'just');
  payMonthsInTurn(open);
  paySlips(open, 'just', Infinity, always(open));
  payRests(open, isMovedSince(open));
  payWithSurcharge(open);
  paySlips(open, 'rounded', Infinity, isInTime(open));
  payWithEarlier(open, 'rounded');
  payNamedDuties(open);
  payWithWages(open, 'filed');
  payWithWages(open, 'inTime');
  payWithSurcharge(open);
  payLateParts(open, isPaidLate);
  payWithPremiums(open);
  for (const mayPay of [isInTime, isMovedSince]) paySlips(open, 'about', Infinity, mayPay(open));
  paySlips(open, 'rounded', Infinity, isUntilLastDay(open));
  payBothSlips(open);
  paySecondHalves(open);
  payMonthsInPlace(open);
  payLastRests(open);
  payLateParts(open, isRoundedUpLate);
  payWithWages(open, 'late');
  payLateParts(open, isPaidLateWithWages);
  paySlips(open, 'about', Infinity, always(open));
  payOnceMore(open);
  payParts(open);
  // What is left of a tax may have been paid later, with its surcharge.
  payLastRests(open);
  payOnceMore(open);
  payOtherVat(open);
  paySeveral(open);
}
