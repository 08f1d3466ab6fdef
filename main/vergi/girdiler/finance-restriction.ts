import { isUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Steps } from '#shared/data/steps.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { estimated, type Figure } from '#shared/money/figure.ts';
import { fromMinor, sumMinor } from '#shared/money/minor.ts';
import { formatTRY } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import { isInFinance } from '#shared/vergi/corporation-kinds.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { kalemOf } from '#shared/vergi/hesap/result.ts';
import { hesaplaFinansmanGiderKisitlamasi } from '#shared/vergi/uyum/finansman.ts';
import { FGK_FX_LOSS_ACCOUNTS } from '#shared/vergi/uyum/fx-loss.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { heldBooks } from '../../db/stores/belge/journal-opening.ts';
import { revaluedInLedger } from '../../db/stores/belge/revalued-at-end.ts';
import { revaluedLoans } from '../../db/stores/belge/revalued-loans.ts';
import { listComplianceResults } from '../../db/stores/uyum/run-results.ts';
import { type analizDegerleri, costsHeldOn, type MizanSatiri, refusedOfYear } from './analysis.ts';
import { vergiParametreSeti } from './parameters.ts';

/** "Finansman Gider Kısıtlaması", "Fin. Gid. Kıs. (KKEG)"; that of passenger cars is another. */
const RESTRICTED = /\bfin(?:ans\w*)?\b|\bfgk\b|^(?!.*\b(?:binek|oto|arac|tasit)).*\bkisit/;
const BORROWING_COSTS = ['660', '661'];

const costsOn = (lines: readonly MizanSatiri[], accounts: readonly string[]): Decimal =>
  costsHeldOn(
    lines,
    lines.filter(({ kod }) => accounts.some((account) => kod.startsWith(account))),
  );

/** What a run found of debt to partners beyond the limit: interest on it may not be deducted at all (KVK md. 11/1-b). */
const thinCapOf = (db: Db, runId: string) =>
  listComplianceResults(db, runId).find(
    ({ code, status }) => code === 'ORTULU_SERMAYE' && status === 'RISKLI',
  );

/** Also once the year is closed, when the income statement has none left. */
export function financingCosts(
  known: Figure | null | undefined,
  lines: readonly MizanSatiri[],
): Figure | null {
  if (known) return known;
  const cost = costsOn(lines, BORROWING_COSTS);
  return cost.gt(0)
    ? estimated(cost, [], 'Kapatılan 660 ve 661 hesaplarının hareketlerinden okundu.', 'para')
    : null;
}

interface LoanExchange {
  figure: Figure | null;
  /** Why the user has to look himself. */
  doubt: string | null;
}

/** What of the exchange losses outside the financing costs came of loans, as the ledger's valuations tell it. */
export function* exchangeOfLoans(db: Db, runId: string, lines: readonly MizanSatiri[]): Steps<LoanExchange> {
  const losses = costsOn(lines, FGK_FX_LOSS_ACCOUNTS);
  const run = losses.gt(0) ? getAnalysisRun(db, runId) : undefined;
  const mizan = run && findById({ db }, trialBalances, run.trialBalanceId);
  if (!run || !mizan) return { figure: null, doubt: null };
  const booked = heldBooks(mizan)?.journalId
    ? revaluedLoans(db, mizan)
    : ((yield* revaluedInLedger(db, periodOfStoredRun(db, run)))?.loans ?? []);
  const results = booked.filter(({ accountCode }) => isUnder(accountCode, [...FGK_FX_LOSS_ACCOUNTS, '646']));
  // A loan's gains are taken off its own losses alone.
  const ofLoans = [...Map.groupBy(results, ({ loans }) => loans.join()).values()].map((own) =>
    Decimal.max(fromMinor(sumMinor(own.map(({ minor }) => minor))).negated(), ZERO),
  );
  const told = Decimal.min(topla(ofLoans), losses);
  const rest = losses.minus(told);
  const note = `656 Kambiyo Zararları ${formatTRY(losses)}; muavindeki değerleme kayıtlarına göre ${formatTRY(told)} kredilerden doğdu.`;
  return {
    figure: told.gt(0) ? estimated(told, [], note, 'para') : null,
    doubt: rest.gte(1)
      ? `656 Kambiyo Zararları’nın ${formatTRY(rest)} tutarının borçlardan doğup doğmadığı bilinmiyor; borçlardan doğanı kur farkı giderine ekleyin (KVK md. 11/1-i).`
      : null,
  };
}

/** The restriction counts only interest that isn't refused already. */
export function interestBesideRestriction(db: Db, runId: string): string | null {
  const thinCap = thinCapOf(db, runId);
  return thinCap
    ? `${thinCap.resultText} Bu borca faiz yazıldıysa aşan kısmınkini önerilen finansman giderinden çıkarın; o zaten KKEG’dir (KVK md. 11/1-b).`
    : null;
}

/** Tells of financing costs on debt beyond equity, which the accounts of what may not be deducted lack (KVK md. 11/1-i). */
export function restrictedBeside(
  db: Db,
  naceCode: string | null,
  { id, periodEnd }: { id: string; periodEnd: string },
  values: NonNullable<ReturnType<typeof analizDegerleri>>,
  lines: readonly MizanSatiri[],
): string | null {
  const [debt, equity] = [values.toplamYabanciKaynak?.value, values.ozKaynak?.value];
  if (!debt || !equity || !debt.gt(equity) || isInFinance(naceCode)) return null;
  const booked = refusedOfYear(lines);
  if (booked.some(({ ad }) => RESTRICTED.test(foldChars(ad)))) return null;
  const result = hesaplaFinansmanGiderKisitlamasi(
    {
      yil: Number(periodEnd.slice(0, 4)),
      degerGunu: periodEnd,
      toplamYabanciKaynak: debt,
      ozKaynak: equity,
      finansmanGideri: Decimal.max(financingCosts(values.finansmanGideri, lines)?.value ?? ZERO, ZERO),
      kurFarkiGideri: null,
      kambiyoZarari: costsOn(lines, FGK_FX_LOSS_ACCOUNTS),
      yatirimMaliyetineEklenen: ZERO,
      kapsamDisiMukellef: false,
    },
    vergiParametreSeti(db, 'finansman'),
  );
  const refused = kalemOf(result, 'kkeg');
  if (!refused?.value?.gt(0)) return null;
  const thinCap = thinCapOf(db, id);
  // Interest on thin capital is refused whole, and the restriction counts what is left.
  const most = thinCap ? 'en çok ' : '';
  const amount = `${refused.status === 'kismi' ? 'en az ' : most}${formatTRY(refused.value)}`;
  const refusedWhole =
    thinCap && !booked.some(({ ad }) => /\bortulu\b/.test(foldChars(ad)))
      ? ` ${thinCap.resultText} Bu borca faiz yazıldıysa aşan kısmınki bütünüyle KKEG’dir; onu da ekleyin (KVK md. 11/1-b).`
      : '';
  // An account that holds all that may not be deducted may hold it, too.
  return `Yabancı kaynak öz kaynağı aşıyor: gider yazılamayan finansman gideri (${amount}) KKEG önerilerinde ayrıca görünmüyor; içlerinde değilse ekleyin (KVK md. 11/1-i, GVK md. 41/1-9).${refusedWhole}`;
}
