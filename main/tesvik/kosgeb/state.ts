// How a KOSGEB file stands today: what the programme's criteria say of it, its credits, its supports and their money.
import { copyAmong } from '#shared/data/repeated.ts';
import type { Steps } from '#shared/data/steps.ts';
import { SUPPORT_KINDS, type SupportKind } from '#shared/tesvik/destek/catalogue.ts';
import {
  assessCredit,
  type CreditLimits,
  principalTimesScoreTrap,
} from '#shared/tesvik/destek/program/credit.ts';
import { type CriterionRule, evaluateCriteria } from '#shared/tesvik/destek/program/criteria.ts';
import { APPROVED_DECISIONS, EXCLUDED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import { totalFigure } from '#shared/tesvik/dosya/claim-amounts.ts';
import { paymentDelays } from '#shared/tesvik/dosya/payments.ts';
import { comesNoMore, isOpenLine, planSupportLines } from '#shared/tesvik/kosgeb/cash.ts';
import { KOS_GRANT_KINDS, RESEARCH_SUBPROGRAM } from '#shared/tesvik/kosgeb/codes.ts';
import { creditLimitsOf } from '#shared/tesvik/kosgeb/credit-limits.ts';
import { kosFacts } from '#shared/tesvik/kosgeb/facts.ts';
import { exceededLimits } from '#shared/tesvik/kosgeb/limits.ts';
import { supportOfLine, withoutInstalment } from '#shared/tesvik/kosgeb/support-amount.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { destekSupports } from '../../db/schema/index.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import {
  type KosCreditRow,
  type KosFileRow,
  type KosSupportLineRow,
  listKosCredits,
  listKosFiles,
  listKosSupportLines,
  withCredits,
} from '../../db/stores/tesvik/kosgeb/records.ts';
import { criteriaOf, type SupportTerm, termsOf } from '../destek/kartlar/readers.ts';
import { type FileAdvice, isActive } from '../dosya/advice.ts';
import { byCompany } from '../dosya/by-company.ts';
import { type DoneDates, type FileProgram, programContext } from '../dosya/program-context.ts';
import { differingRecord } from '../dosya/support-record.ts';
import { attentionOf, nextOf } from './advice.ts';

/**
 * The part of a file's state that depends on its programme, version, call and application day, not
 * on the file itself. This is what lets several files share one object.
 */
type Program = FileProgram & { criteria: CriterionRule[]; terms: SupportTerm[]; limits: CreditLimits | null };

/** A file holds one day only: whoever has applied has done what comes before it, too. */
export const kosDoneDates = ({ appliedOn }: Pick<KosFileRow, 'appliedOn'>): DoneDates => ({
  on_kayit: appliedOn,
  kurulus_on_onayi: appliedOn,
  basvuru: appliedOn,
});

/** The records behind some files, each table read once for all of them. */
function loadRecords(db: Db, files: readonly KosFileRow[], today: string) {
  // Records are read for the whole company, not just for the given files, because supportsUnder
  // must also see the company's other files. The maps can therefore hold lines and credits of
  // files nobody asked about. The Set keeps a company with several files from being queried by the
  // same id twice.
  const companyIds = [...new Set(files.map(({ companyId }) => companyId))];
  const lines = Map.groupBy(listKosSupportLines(db, { companyIds }), ({ fileId }) => fileId);
  // Limits are measured against files in use only. For the same reason derive leaves out the limit
  // check for a file that is not active: its own supports would be missing from the list.
  const active = listKosFiles(db, { companyIds, statuses: ['aktif'] });
  const credits = Map.groupBy(listKosCredits(db, { companyIds }), ({ fileId }) => fileId);
  const programs = new Map<string, Program>();
  return {
    companies: new Map(
      listCompanies(db, { companyIds, includeArchived: true }).map((company) => [company.id, company]),
    ),
    credits,
    lines,
    /** What the company's files under the same rules hold, a refused or returned support left out. */
    supportsUnder: ({ companyId, versionId }: KosFileRow) =>
      active
        .filter((file) => file.companyId === companyId && file.versionId === versionId)
        .flatMap((file) => {
          // Keep the unfiltered lines at hand: the filter below decides which lines are listed,
          // while supportOfLine still needs to see the file's other lines, those that return money
          // included.
          const ofFile = lines.get(file.id) ?? [];
          return ofFile
            .filter((line) => isActive(line) && !line.returnsLineId)
            .map((line) => ({
              ...line,
              ...supportOfLine(withCredits(file, credits.get(file.id) ?? []), line, ofFile),
            }));
        })
        .filter(({ decision }) => !EXCLUDED_DECISIONS.includes(decision)),
    /** Of a granted support's record that is in use. */
    lacksProject(supportId: string | null): boolean {
      // A line without a general record, or whose id finds none, ends up undefined here, and the
      // comparison below then answers false.
      const support = supportId ? findById({ db }, destekSupports, supportId) : undefined;
      return (
        support?.status === 'aktif' && APPROVED_DECISIONS.includes(support.decision) && !support.projectId
      );
    },
    // Compares the stored general record with the one the line would produce now; derive treats a
    // falsy answer as agreement.
    differenceOf: (supportId: string | null, wanted: Parameters<typeof differingRecord>[2]) =>
      differingRecord(db, supportId, wanted),
    /** Many files are of one programme. */
    programOf(file: KosFileRow): Program {
      const { programId, versionId, callId, appliedOn } = file;
      // The application day belongs in the key because kosDoneDates feeds it to programContext:
      // two files of one version and call, applied for on different days, must not share a
      // context. JSON keeps a null callId apart from the text "null" and the field borders clear,
      // as in ["p1","v1",null,"2024-03-01"].
      const key = JSON.stringify([programId, versionId, callId, appliedOn]);
      const known = programs.get(key);
      if (known) return known;
      const read = programContext(db, file, kosDoneDates(file), today);
      const terms = termsOf(db, read.version);
      const program = {
        ...read,
        criteria: criteriaOf(db, read.version),
        terms,
        limits: creditLimitsOf(terms),
      };
      programs.set(key, program);
      return program;
    },
  };
}
type Records = ReturnType<typeof loadRecords>;

/** The slip shows against either amount that somebody may have taken for the principal. */
const scoreWarning = (
  { officialAmountMinor, scoreText }: KosSupportLineRow,
  credit: KosCreditRow | undefined,
): string | null =>
  [credit?.bankAllocatedMinor, credit?.kosgebBasisMinor]
    .map((principal) => principalTimesScoreTrap(officialAmountMinor, principal ?? null, scoreText))
    .find((warning) => warning !== null) ?? null;

/**
 * Lines in these states stay in the totals although they may no longer be open; money that has to
 * go back was still received.
 */
const RECEIVED = ['odendi', 'iade_edilecek'];

/**
 * Gives an empty list or a list of one, so that derive can flatMap over the support kinds and get
 * entries only for kinds that have lines. Lines that return another line are left out, otherwise a
 * repayment would be added to the support it reduces.
 */
function totalsOf(lines: readonly KosSupportLineRow[], supportKind: SupportKind) {
  const counted = lines.filter(
    (line) =>
      line.supportKind === supportKind &&
      !line.returnsLineId &&
      (isOpenLine(line) || RECEIVED.includes(line.state)),
  );
  if (!counted.length) return [];
  // An open line counts as paid once it has a paidMinor other than zero. A line in a received
  // state is kept even when its paidMinor is null, so the gap reaches totalFigure instead of
  // silently shrinking the list.
  const paid = counted.filter(({ state, paidMinor }) => RECEIVED.includes(state) || paidMinor);
  // Lines with neither amount are not compared, since two blank entries would look alike without
  // being a double entry. The reference is handed over separately from the compared fields, as it
  // is what tells two equal payments apart.
  const copy = copyAmong(
    counted.filter(({ officialAmountMinor, paidMinor }) => officialAmountMinor ?? paidMinor),
    (line) => [
      line.element,
      line.creditId,
      line.officialAmountMinor,
      line.paidMinor,
      line.paidOn,
      line.dueOn,
    ],
    ({ reference }) => [reference],
  );
  const doubt =
    copy &&
    `“${copy.element}” desteği aynı tutar ve günle iki kez girilmiş görünüyor. Öyleyse birini arşive alın, ayrıysa ikisine de referansını yazın.`;
  const total = (amounts: (number | null)[], label: string) =>
    totalFigure(amounts, label, 'kos_support_lines', '', `${label} girilmemiş.`, doubt);
  // With nothing paid the figure is null, which keeps "no payment yet" distinct from a total of
  // missing amounts.
  return [
    {
      supportKind,
      official: total(
        counted.map(({ officialAmountMinor }) => officialAmountMinor),
        'Karar ya da ödeme oluru tutarı',
      ),
      paid: paid.length
        ? total(
            paid.map(({ paidMinor }) => paidMinor),
            'Ödenen tutar',
          )
        : null,
    },
  ];
}

/**
 * Works out one file's figures from the shared records. A company that was not found does not stop
 * it: the name falls back to a general word and the criteria get a null NACE code.
 */
function derive(file: KosFileRow, records: Records, today: string) {
  const { program, version, call, context, criteria, terms, limits } = records.programOf(file);
  const company = records.companies.get(file.companyId);
  const credits = records.credits.get(file.id) ?? [];
  const lines = records.lines.get(file.id) ?? [];
  const planned = withCredits(file, credits);
  // Archived lines stay out of the money and the plans, but supports, outdated and repayable below
  // still go through the full list. The cash plan narrows this one further to lines without a
  // cashflowItemId, so that a line already tied to an item is not planned again.
  const counted = lines.filter(isActive);
  const open = counted.filter((line) => isOpenLine(line) && !comesNoMore(planned, line));
  // An open line that will bring no more money counts for what it did bring: with
  // officialAmountMinor 100000 and paidMinor 40000 it goes on as a copy whose official amount is
  // 40000, and with nothing paid it drops out. Other lines pass unchanged, and totalsOf then
  // judges them by state.
  const granted = counted.flatMap((line) => {
    if (!isOpenLine(line) || !comesNoMore(planned, line)) return line;
    return line.paidMinor ? { ...line, officialAmountMinor: line.paidMinor } : [];
  });
  return {
    file,
    companyName: company?.name ?? 'Şirket',
    program,
    version,
    callTitle: call?.title ?? null,
    context,
    assessment: evaluateCriteria(criteria, kosFacts(file, company?.naceCode ?? null, today)),
    credits: credits.map((credit) => ({ credit, ...assessCredit(credit, limits) })),
    supports: lines.map((line) => ({
      line,
      warning: scoreWarning(
        line,
        credits.find(({ id }) => id === line.creditId),
      ),
    })),
    totals: SUPPORT_KINDS.flatMap((kind) => totalsOf(granted, kind)),
    /** Lines whose general record says otherwise. */
    outdated: lines.flatMap((line) => {
      // The wanted record is worked out from the file with its credits and all of its lines, so a
      // change to a credit or a sibling line can make this line's record outdated too.
      const difference = records.differenceOf(line.supportId, supportOfLine(planned, line, lines));
      return difference ? { line, difference } : [];
    }),
    /** Research grants that lower the research deduction of a project that nobody has named. */
    withoutProject:
      file.subprogram === RESEARCH_SUBPROGRAM
        ? counted.filter(
            (line) => KOS_GRANT_KINDS.includes(line.supportKind) && records.lacksProject(line.supportId),
          )
        : [],
    openLines: open,
    exceeded: isActive(file) ? exceededLimits(terms, records.supportsUnder(file)) : [],
    /** Repayable supports that were paid, with what no instalment gives back yet. */
    repayable: lines.flatMap((line) => {
      // Zero and null both drop the line, leaving just the supports with something still to be
      // covered.
      const minor = withoutInstalment(line, lines);
      return minor ? { element: line.element, minor } : [];
    }),
    cash: planSupportLines(
      planned,
      counted.filter(({ cashflowItemId }) => cashflowItemId === null),
    ),
    delays: paymentDelays(
      open.map(({ id, element, dueOn }) => ({ id, label: element, state: 'beklenen', dueOn })),
      today,
    ),
  };
}
/** A file's figures, before anybody says what to do about them. */
export type KosFigures = ReturnType<typeof derive>;
export type KosState = KosFigures & FileAdvice;

/**
 * One load serves the whole batch, and the advice comes last because attentionOf and nextOf read
 * the finished figures.
 */
function statesOf(db: Db, files: readonly KosFileRow[], today: string): KosState[] {
  const records = loadRecords(db, files, today);
  return files.map((file) => {
    const figures = derive(file, records, today);
    return { ...figures, attention: attentionOf(figures, today), next: nextOf(figures) };
  });
}

/**
 * The files may be split freely between calls as far as the limits go, since loadRecords fetches
 * the company's other active files by itself.
 */
export const kosStates = (db: Db, files: readonly KosFileRow[], today: string): Steps<KosState[]> =>
  byCompany(files, (own) => statesOf(db, own, today));

/**
 * Takes the same path as the list, so a single file is also measured together with the company's
 * other files. The throw satisfies the type of the first element; statesOf returns one state per
 * file.
 */
export function kosStateOf(db: Db, file: KosFileRow, today: string): KosState {
  const [state] = statesOf(db, [file], today);
  if (!state) throw new Error('A file has a state.');
  return state;
}
