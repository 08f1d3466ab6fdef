// The withheld tax that a company owed on the eve of a period, where no trial balance tells it.
import { postedCode } from '#shared/analiz/accounts/account-code.ts';
import { TURET_HESAPLAR } from '#shared/beyanname/estimates/accounts.ts';
import {
  kesilenVergiHesabiMi,
  type OwedBefore,
  withheldDutyAmong,
} from '#shared/beyanname/estimates/withholding.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { guncelTlMuavin, periodLedgers } from '../../db/stores/belge/current-ledger.ts';
import { muavinDevirInSteps, muavinHesapKodlariInSteps } from '../../db/stores/belge/ledger-totals.ts';
import { currentDeclaration, type DeclarationRow } from '../../db/stores/beyanname/declarations.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { labelsOf } from './carried-vat.ts';

const { odenecekVergi } = TURET_HESAPLAR.value;

type Place = Pick<FiscalPeriodRow, 'id' | 'companyId' | 'startDate'>;

/** Its tax is due after the period began. */
function returnBefore(db: Db, { companyId, startDate }: Place): DeclarationRow | undefined {
  const rows = labelsOf(monthOf(addDays(startDate, -1))).map((label) =>
    currentDeclaration(db, companyId, 'muhtasar', label, { includeDraft: false }),
  );
  // Beside its quarter's return a month's own one is for premiums.
  return rows.findLast((row) => row !== undefined);
}

/** Changes with what `withheldBefore` reads. */
export const withheldBeforeTrace = (db: Db, period: Place): string =>
  [
    returnBefore(db, period)?.totalsJson ?? '',
    ...periodLedgers(db, period.companyId, period.id).map(({ batch }) => batch.id),
  ].join(',');

/** What the ledger was opened with on the accounts whose names are of a tax. */
function* openedWith(
  db: Db,
  period: Place,
  mizan: TrialBalanceRow,
  isNamed: (accountName: string) => boolean,
): Steps<number | null> {
  const found = yield* guncelTlMuavin(db, period.companyId, period.id, [odenecekVergi]);
  if (found.durum === 'eksik') return null;
  const names = new Map(
    linesOfAccounts(db, mizan.id, [odenecekVergi]).map((line) => [postedCode(line), line.accountName]),
  );
  const accounts = yield* muavinHesapKodlariInSteps(db, found.ledger, odenecekVergi);
  const others = accounts.filter(({ kod, ad }) => !isNamed(names.get(kod) ?? ad ?? ''));
  const without = others.map(({ kod }) => kod);
  const net = yield* muavinDevirInSteps(db, found.ledger, odenecekVergi, period.startDate, without);
  return net && -net;
}

/** By the opening voucher of the ledger, else by the return that was still to be paid. */
export function* withheldBefore(db: Db, period: Place, mizan: TrialBalanceRow): Steps<OwedBefore | null> {
  const opened = yield* openedWith(db, period, mizan, kesilenVergiHesabiMi);
  if (opened !== null && opened >= 0) {
    const amount = fromMinor(opened);
    const taxes = linesOfAccounts(db, mizan.id, [odenecekVergi]);
    const isDuty = withheldDutyAmong(taxes.map(({ accountName }) => accountName));
    const duty = yield* openedWith(db, period, mizan, isDuty);
    return {
      amount,
      duty: duty === null ? null : fromMinor(duty),
      isLeast: false,
      note: `Muavinin açılışında ödenecek olan vergi (${formatTRY(amount)}) düşüldü.`,
    };
  }
  const filed = returnBefore(db, period);
  const { toplamMinor, odenecekMinor } = filed ? storedTotals(filed) : {};
  const told = [toplamMinor, odenecekMinor].filter((minor) => minor !== undefined);
  if (!filed || !told.length) return null;
  const amount = fromMinor(Math.min(...told));
  return {
    amount,
    // What its return has to pay beside the tax may hold that one's own duty, too.
    duty: null,
    isLeast: true,
    note: `${filed.periodLabel} beyannamesinin dönem başında ödenecek olan vergisi (${formatTRY(amount)}) düşüldü; daha eski bir dönemin ödenmemiş vergisi varsa tutar o kadar azdır.`,
  };
}
