// What the tax sees otherwise than the books, on accounts that don't say so: the user is told of it and decides.

import type { Steps } from '#shared/data/steps.ts';
import { Decimal } from '#shared/money/decimal.ts';
import { formatTRY } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { isDonation, isStaffProvision, OWED_ONE_DAY } from '#shared/vergi/kkeg.ts';
import type { Db } from '../../db/connection.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import {
  analizDegerleri,
  costsHeldOn,
  linesUnder,
  type MizanSatiri,
  type MizanSatirlari,
  notDeductibleIn,
} from './analysis.ts';
import { carCostsBeside, costsAmong } from './car-costs.ts';
import { restrictedBeside } from './finance-restriction.ts';
import { partnersInterest } from './partners-interest.ts';
import { servicesAbroad } from './services-abroad.ts';
import { unpaidPremiums } from './unpaid-premiums.ts';
import { costsOfWorksBeside } from './works.ts';

const HIDDEN_PROFIT = /\b(?:ortulu kazanc|adat)/;

export function* restrictedIn(
  db: Db,
  companyId: string,
  run: MizanSatirlari['run'],
  lines: readonly MizanSatiri[],
): Steps<string | null> {
  const values = analizDegerleri(db, companyId, run.id);
  const { naceCode } = requireCompany(db, companyId);
  const refused = notDeductibleIn(lines).flatMap((group) => group.lines.map(({ ad }) => foldChars(ad)));
  const isRefused = (names: RegExp) => refused.some((name) => names.test(name));
  const told = [
    values && restrictedBeside(db, naceCode, run, values, lines),
    carCostsBeside(db, naceCode, run, lines),
    refused.some(isDonation) ? null : donationsIn(lines),
    (yield* unpaidPremiums(db, companyId, run, lines))?.text,
    isRefused(HIDDEN_PROFIT) ? null : yield* partnersInterest.get().untold(db, run.id),
    costsOfWorksBeside(lines),
    provisionsUsed(lines),
    servicesAbroad(db, companyId, run, lines),
  ];
  return told.filter(Boolean).join(' ') || null;
}

function donationsIn(lines: readonly MizanSatiri[]): string | null {
  const own = [...costsAmong(lines), ...linesUnder(lines, '65')].filter(({ ad }) => isDonation(ad));
  const given = costsHeldOn(lines, own);
  return given.gt(0)
    ? `Bağış ve yardımlar (${formatTRY(given)}) KKEG’dir; indirilebilen kısmı beyannamede ayrıca düşülür (KVK md. 10, GVK md. 89).`
    : null;
}

/** Severance pay that falls due within a year, and later. */
const SOON = '372';
const LATER = '472';

/** What is set aside for the staff lowers the tax once it is paid, and is no income where it isn't needed (GVK md. 40/3). */
function provisionsUsed(lines: readonly MizanSatiri[]): string | null {
  const sum = (own: readonly MizanSatiri[], side: 'borc' | 'alacak') => topla(own.map((line) => line[side]));
  const [soon, later] = [linesUnder(lines, SOON), linesUnder(lines, LATER)];
  const others = OWED_ONE_DAY.filter((account) => account !== SOON && account !== LATER).flatMap((account) =>
    linesUnder(lines, account).filter(({ ad }) => isStaffProvision(ad)),
  );
  // What will be paid within a year only moves.
  const moved = Decimal.min(sum(later, 'borc'), sum(soon, 'alacak'));
  const used = sum([...soon, ...later, ...others], 'borc').minus(moved);
  return used.gt(0)
    ? `Personel karşılıklarından ödenen ya da gelire alınan ${formatTRY(used)} ayrılırken KKEG sayıldıysa kârdan düşülür (GVK md. 40/3).`
    : null;
}
