/*
 * Reduces what an analysis of a trial balance reads to one digest, so that a changed digest shows
 * a stored run to be outdated. `analizGirdiIzi` first collects the values and traces, most of them
 * from the same stores that `prepareAnalysis` uses, and then lays them into one canonical JSON
 * list that is hashed. What rarely applies joins the list only when it is there. The function only
 * reads, and runs without a pause, so all its values describe one moment.
 */
import { CLOSING_CHECKLIST_ACCOUNTS } from '#engine/kapanis/accounts.ts';
import { OTHER_CURRENT_ACCOUNTS } from '#shared/analiz/accounts/current-accounts.ts';
import { atOnce } from '#shared/data/steps.ts';
import { ENGINE_VERSION } from '#shared/data/versions.ts';
import { companyTypeOn } from '#shared/sirket/companies/company-types.ts';
import { FULL_YEAR_MONTHS, periodRange } from '#shared/sirket/periods/periods.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { beyannameMetaOf } from '../../analiz/context/declaration.ts';
import { foundedWithin, openedOtherwise } from '../../analiz/context/related-lines.ts';
import { unpaidAssetsTrace } from '../../analiz/context/unpaid-assets.ts';
import type { RunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { heldPeriod } from '../../db/stores/analiz/held-period.ts';
import { relatedRunRefs } from '../../db/stores/analiz/related-runs.ts';
import { linesOfAccounts } from '../../db/stores/analiz/trial-balance-lines.ts';
import type { TrialBalanceRow } from '../../db/stores/analiz/trial-balances.ts';
import { uncostedIn } from '../../db/stores/analiz/uncosted-sales.ts';
import { cashlessMoves } from '../../db/stores/belge/cashless-moves.ts';
import { heldBooks, incomeBeginsOn, lacksOpening } from '../../db/stores/belge/journal-opening.ts';
import { ledgerOpeningInSteps } from '../../db/stores/belge/ledger-opening.ts';
import { revaluedLoans } from '../../db/stores/belge/revalued-loans.ts';
import { valuesInForce } from '../../db/stores/parametre/legal-parameters.ts';
import { companyYears, lawDayOfPeriod } from '../../db/stores/sirket/fiscal-years.ts';
import { sisterAccounts } from '../../db/stores/uyum/related-parties.ts';
import { earlierBalancesTrace } from '../../db/stores/vergi/earlier-balances.ts';
import { ledgerTrace, partnerYearTrace } from '../../db/stores/vergi/year-ledger.ts';
import { sectorThresholds } from '../../oran/sektor/sector-thresholds.ts';
import { digestOf } from '../../security/digest.ts';
import { relatedMarks } from '../../uyum/related-parties/list.ts';
import type { PeriodBooks } from '../derivation/node.ts';
import { mizanIzi } from '../derivation/nodes/trial-balance.ts';
import { groupAccounts } from './group-accounts.ts';

/** A run that is repeated with the same input is the same to whoever reads it. */
const traceOf = (run: RunRef | undefined) => run && (run.inputFingerprint ?? run.id);

/**
 * The loan accounts are not traced themselves; they only decide which cost accounts are read.
 */
const { fxDifferences, financeCosts, loans } = CLOSING_CHECKLIST_ACCOUNTS.value;
/** Some book what a loan gained with its currency among the costs of borrowing. */
const exchangeResults = [...fxDifferences, ...financeCosts];

/** Of all that `prepareAnalysis` reads: what it reads more belongs in here. */
export function analizGirdiIzi(
  { db, company }: PeriodBooks,
  trialBalance: Pick<
    TrialBalanceRow,
    | 'id'
    | 'companyId'
    | 'periodId'
    | 'sourceInfoJson'
    | 'totalDebitMinor'
    | 'totalCreditMinor'
    | 'headerMetaJson'
  >,
): string {
  // The period comes from the trial balance; of the books passed in only the database and the
  // company are used.
  const period = heldPeriod(db, trialBalance.id);
  // Either run may be missing. Those that exist enter by their own fingerprint, so repeating a
  // neighbouring run with unchanged input does not outdate this one.
  const { comparative, opening } = relatedRunRefs(db, period);
  const { year, interimMonths, label, endDate } = period;
  const marks = relatedMarks(db, period);
  // Traces stand in for the ledger and the balances that the preparation reads in full: to notice
  // a change, they are enough.
  const ledgerOfPartners = partnerYearTrace(db, period, marks);
  const balancesBefore = earlierBalancesTrace(db, period, marks);
  // The end enters the digest only where it differs from the one that the period's year and months
  // imply.
  const usualEnd = periodRange(period).endDate;
  // The day whose law counts for the period. Where it is not the last day, it enters the digest
  // with the parameters in force on it. For a year from 2025-07-01 to 2026-06-30, a rate that
  // ended with 2025 would otherwise go unnoticed.
  const taxDay = lawDayOfPeriod(db, period);
  const beginsOn = incomeBeginsOn(db, trialBalance);
  const foundedOn = foundedWithin(db, period);
  // A full-length period that closes its year adds nothing, nor does a shorter one that leaves it
  // open. A shorter period that closes its year does.
  const closesYear = companyYears(db, company.id).closesYear(period);
  const revalued = revaluedLoans(db, trialBalance);
  // Held books with a journal skip the ledger here. For others the accounts of exchange
  // differences are traced, and the finance costs too once the trial balance has lines on loan
  // accounts.
  const exchanged = heldBooks(trialBalance)?.journalId
    ? ''
    : ledgerTrace(
        db,
        period,
        linesOfAccounts(db, trialBalance.id, loans).length ? exchangeResults : fxDifferences,
      );
  const cashless = cashlessMoves(db, trialBalance);
  const tradedAssets = unpaidAssetsTrace(db, period);
  // Asked only where no books are held for the trial balance.
  const uncosted = heldBooks(trialBalance) ? null : uncostedIn(db, trialBalance, period);
  const sisters = sisterAccounts(db, period, linesOfAccounts(db, trialBalance.id, OTHER_CURRENT_ACCOUNTS));
  // Without a year before, a ledger's opening voucher may tell how the period began.
  const opened = opening
    ? atOnce(openedOtherwise(db, trialBalance, period))?.ownLines
    : atOnce(ledgerOpeningInSteps(db, period, period.startDate));
  // The same call as in the preparation, so a party that becomes known later outdates the run.
  const ofGroup = groupAccounts(db, trialBalance.id, period);
  // Order and shape of this list are part of the digest: moving an entry, or adding one that is
  // there for every trial balance, changes all fingerprints and makes the stored runs look
  // outdated. Hence a new entry is best spread in only where it holds something, as those below
  // are. Several are wrapped in an object under their name, so that equal content of two different
  // kinds cannot give the same list.
  return digestOf(
    canonicalJson([
      ENGINE_VERSION,
      mizanIzi(db, trialBalance),
      [
        year,
        interimMonths,
        label,
        companyTypeOn(company, endDate),
        ...(endDate === usualEnd ? [] : [endDate]),
      ],
      [traceOf(comparative), traceOf(opening)],
      beyannameMetaOf(db, company.id, period.id, trialBalance.headerMetaJson),
      marks,
      sectorThresholds(db, company, endDate),
      valuesInForce(db, endDate),
      ...(lacksOpening(db, trialBalance) ? ['açılışsız'] : []),
      ...(beginsOn ? [beginsOn] : []),
      ...(foundedOn ? [`kuruluş ${foundedOn}`] : []),
      // As a rule the length tells it.
      ...(closesYear === (interimMonths === FULL_YEAR_MONTHS) ? [] : [{ closesYear }]),
      ...(ledgerOfPartners ? [ledgerOfPartners] : []),
      ...(balancesBefore.length ? [balancesBefore] : []),
      ...(revalued.length ? [revalued] : []),
      ...(exchanged ? [{ exchanged }] : []),
      ...(cashless.length ? [{ cashless }] : []),
      ...(tradedAssets ? [{ tradedAssets }] : []),
      ...(uncosted ? [{ uncosted }] : []),
      ...(sisters.length ? [{ sisters }] : []),
      ...(opened?.length
        ? [
            opened.map(({ accountCode, debitTotal, creditTotal }) => [
              accountCode,
              String(debitTotal),
              String(creditTotal),
            ]),
          ]
        : []),
      ...(ofGroup.length ? [{ ofGroup }] : []),
      ...(taxDay === endDate ? [] : [taxDay, valuesInForce(db, taxDay)]),
    ]),
  );
}
