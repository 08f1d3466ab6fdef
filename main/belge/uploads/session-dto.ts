/*
 * Builds what the upload wizard shows from a session held in memory. sessionDto gathers the
 * reading, its columns, totals, checks and warnings, and uses the database to see whether the file
 * seems to belong to another company, which days a provisional return covers, and which trial
 * balances came from the same file. Spread templates and statements share one shape, so the
 * helpers have to cope with a missing outcome. Column numbers are counted from 0 in the reading
 * and from 1 in the result.
 */
import { spendsBeforeIncome } from '#shared/analiz/tablolar/income/build.ts';
import { declaredQuarter } from '#shared/belge/taninma/beyanname/meta.ts';
import { textLines } from '#shared/belge/taninma/beyanname/text-lines.ts';
import { amountText, checkDto } from '#shared/belge/taninma/kontroller/check.ts';
import type { ReadingQuestion } from '#shared/belge/taninma/kontroller/question.ts';
import type { SpreadReading } from '#shared/belge/taninma/spread/read-template.ts';
import type { TitleDates } from '#shared/belge/taninma/title-dates.ts';
import { readPaper } from '#shared/belge/vergi/paper.ts';
import type { UploadSessionDto } from '#shared/contracts/belge/yukleme-oturumu.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import type { Db } from '../../db/connection.ts';
import { listTrialBalancesByFile } from '../../db/stores/analiz/trial-balances.ts';
import { companiesHolding } from '../../db/stores/belge/file-holders.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { findFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { findUploadedFileBySha } from '../../db/stores/uploaded-files.ts';
import type { HandlerContext } from '../../router/context.ts';
import {
  otherCompanyWarning,
  otherReturnWarning,
  sameFileWarning,
} from '../../sirket/companies/other-company.ts';
import { UPLOAD_PREVIEW_LINES } from './limits.ts';
import type { UploadSession } from './sessions.ts';

/** What the file is kept for once it becomes a trial balance. */
export const purposeOf = ({ kind }: Pick<UploadSession, 'kind'>): string =>
  kind === 'spread' ? 'spread' : 'mizan';

type Reading = Pick<
  UploadSessionDto,
  'ok' | 'detectedKind' | 'message' | 'sheetName' | 'suggestedYear' | 'spreadPeriods'
>;

/**
 * For a session with neither a spread nor an outcome, so that even then each field of the reading
 * has a value.
 */
const UNREAD: Reading = {
  ok: false,
  detectedKind: 'BILINMIYOR',
  message: '',
  sheetName: null,
  suggestedYear: null,
  spreadPeriods: [],
};

const readingOfSpread = ({ ok, message, sheetName, periods }: SpreadReading): Reading => ({
  ok,
  detectedKind: 'ELLE',
  message,
  sheetName,
  suggestedYear: latestFilledYear(periods),
  spreadPeriods: periods,
});

/**
 * A period counts only if it has a year and at least one filled amount. With 2023 (4 filled), 2024
 * (4) and 2025 (0) the running value goes null, 2023, 2024, 2024, so an empty column for the
 * coming year is not suggested. The order of the periods does not matter, and null remains if none
 * is filled.
 */
const latestFilledYear = (periods: SpreadReading['periods']): number | null =>
  periods.reduce<number | null>(
    (latest, { year, filledCount }) => (year && filledCount && year > (latest ?? 0) ? year : latest),
    null,
  );

/**
 * The spread is looked at first, because its session has a null outcome and would otherwise end as
 * UNREAD.
 */
function readingOf({ spread, outcome }: UploadSession): Reading {
  if (spread) return readingOfSpread(spread);
  if (!outcome) return UNREAD;
  const { ok, detectedKind, message, result, beyannameMeta, titleDates, titleYear = null } = outcome;
  // An empty readSheets joins to '', which is why || and not ?? leads on to the sheet name of the
  // result. The year comes from the return's own data first, then from the end of the title's
  // dates, then from the title's year: dates from 2024-07-01 to 2025-06-30 suggest 2025.
  return {
    ok,
    detectedKind,
    message,
    sheetName: outcome.readSheets.join(', ') || (result?.sheetName ?? null),
    suggestedYear: beyannameMeta?.usedYear ?? (titleDates ? Number(titleDates.to.slice(0, 4)) : titleYear),
    spreadPeriods: [],
  };
}

const questionDto = ({ key, text, options }: ReadingQuestion) => ({ key, text, options: [...options] });

function amountColumnsOf(outcome: UploadSession['outcome']): UploadSessionDto['amountColumns'] {
  const { amountColumns = [], result } = outcome ?? {};
  // Pairs the keys of amount columns with the sums of the result. A column whose key is not
  // listed, or whose sum was not read, is shown with a null total.
  const sums: ReadonlyMap<string | null, Decimal | undefined> = new Map([
    ['debit', result?.totalDebit],
    ['credit', result?.totalCredit],
    ['debitBalance', result?.totalDebitBalance],
    ['creditBalance', result?.totalCreditBalance],
  ]);
  return amountColumns.map(({ key, column, heading }) => {
    const total = sums.get(key);
    // The first column has index 0 and is shown as 1. A sum of zero is still an object and so
    // truthy; it is written as an amount, not as null.
    return { key, column: column + 1, heading, total: total ? amountText(total) : null };
  });
}

const CLOSED_BOOKS =
  'Bu mizanda gelir ve gider hesaplarının bakiyesi yok (kapanış sonrası mizan). Gelir tablosu, dönemin kapanış öncesi mizanı programda varsa ve kârı aynıysa ondan alınır; yoksa gelir tablosu ve ona dayanan oranlar çıkmaz, kapanış öncesi mizanı da yükleyin.';

/**
 * Closed means a trial balance that was read well, where spendsBeforeIncome finds nothing and no
 * account from 60 to 68 has a debit balance different from its credit balance. An account 600 with
 * 0 against 50 makes it open; 690 is outside the pattern and does not. Without any such accounts
 * the result rests on spendsBeforeIncome alone.
 */
const isClosed = (outcome: UploadSession['outcome']): boolean =>
  outcome?.detectedKind === 'MIZAN' &&
  outcome.ok &&
  !spendsBeforeIncome(outcome.result?.lines ?? []) &&
  !outcome.result?.lines.some(
    ({ accountCode, debitBalance, creditBalance }) =>
      /^6[0-8]/.test(accountCode) && !debitBalance.equals(creditBalance),
  );

/** A provisional return that names its year and quarter covers the year up to the quarter's end. */
function quarterDays(db: Db, { companyId, outcome }: UploadSession): TitleDates | null {
  const meta = outcome?.beyannameMeta;
  // Other returns, and those without a year, get no days from here; the year is needed to look up
  // the company's own fiscal year.
  if (meta?.tur !== 'gecici' || !meta.usedYear) return null;
  const years = companyYears(db, companyId);
  const year = years.numberedFrom(meta.usedYear).yearOf(meta.usedYear);
  const quarter = declaredQuarter(meta, years.taxQuartersOf(year));
  // The range starts with the year and not with the quarter: period 2 of 2025 in a calendar year
  // gives 2025-01-01 to 2025-06-30.
  return quarter ? { from: year.startDate, to: quarter.endDate } : null;
}

function otherOwnerWarning(
  ctx: Pick<HandlerContext, 'db' | 'scope'>,
  { companyId, outcome, sha256 }: UploadSession,
) {
  // Printed lines mean a document whose owner can be read from the paper itself, by tax number and
  // title. Without them the titles found by the reading are compared, and a spread template has
  // none.
  const { titles = [], printedLines } = outcome ?? {};
  const { taxNo, title } = printedLines ? readPaper(textLines(printedLines)) : {};
  const told = printedLines
    ? otherReturnWarning(ctx, companyId, { vkn: taxNo ?? '', unvan: title ?? '' })
    : otherCompanyWarning(ctx, companyId, titles, true);
  // The same-file warning comes only if the content told nothing, so at most one owner warning is
  // shown. The lookup by hash is passed as a function and runs only if sameFileWarning calls it.
  return told ?? sameFileWarning(ctx, companyId, () => companiesHolding(ctx.db, sha256));
}

/** The opened file as the upload wizard shows it, with its first lines. */
export function sessionDto(
  ctx: Pick<HandlerContext, 'db' | 'scope'>,
  session: UploadSession,
): UploadSessionDto {
  const { db } = ctx;
  const { outcome, spread, buffer } = session;
  const result = outcome?.result;
  const otherCompany = otherOwnerWarning(ctx, session);
  const lines = result?.lines ?? [];
  // Order matters: the session is spread first, and the keys after it replace its own. The
  // warnings therefore repeat session.warnings at their head, or those from OCR would be lost.
  // Without an outcome, lists are empty, the sheet count is 1 and the totals are zero.
  return {
    ...session,
    ...readingOf(session),
    sizeBytes: buffer.byteLength,
    headerRowNo: result?.headerRowNo ?? null,
    columns: Object.entries(result?.columns ?? {}).flatMap(([key, index]) =>
      index >= 0 ? [{ key, column: index + 1 }] : [],
    ),
    amountColumns: amountColumnsOf(outcome),
    unreadSheets: outcome?.sheetNames.filter((name) => !outcome.readSheets.includes(name)) ?? [],
    sheetCount: outcome?.sheetNames.length ?? 1,
    questions: outcome?.questions.map(questionDto) ?? [],
    kaynakProgram: result?.kaynakProgram ?? null,
    docNote: outcome?.sourceInfo?.docNote ?? null,
    lineCount: lines.length,
    totalDebitBalance: amountText(result?.totalDebitBalance ?? ZERO),
    totalCreditBalance: amountText(result?.totalCreditBalance ?? ZERO),
    previewLines: lines.slice(0, UPLOAD_PREVIEW_LINES.value).map((line) => ({
      ...line,
      debitBalance: amountText(line.debitBalance),
      creditBalance: amountText(line.creditBalance),
    })),
    checks: outcome?.checks.map(checkDto) ?? [],
    hints: outcome?.hints ?? [],
    warnings: [
      ...session.warnings,
      ...(otherCompany ? [otherCompany] : []),
      ...(outcome?.unitWarning ? [outcome.unitWarning] : []),
      ...(spread?.warnings ?? []),
      ...(isClosed(outcome) ? [CLOSED_BOOKS] : []),
    ],
    titleDates: outcome?.titleDates ?? quarterDays(db, session),
    hasPreviousColumn: Boolean(outcome?.previousLines?.length),
    previousLabel: outcome?.previousLabel ?? null,
    duplicates: duplicatesOf(db, session),
  };
}

/**
 * Finds the file by hash, purpose and company, so a renamed copy is still recognised, while the
 * same bytes kept as a spread template do not count for a statement.
 */
function duplicatesOf(db: Db, session: UploadSession): UploadSessionDto['duplicates'] {
  const file = findUploadedFileBySha(db, purposeOf(session), session.sha256, session.companyId);
  if (!file) return [];
  const trialBalances = listTrialBalancesByFile(db, file.id).filter(
    ({ companyId }) => companyId === session.companyId,
  );
  // The periods are fetched in one call for all rows and matched by id below; a trial balance
  // whose period is not found is labelled with a dash.
  const periods = findFiscalPeriods(
    db,
    trialBalances.map(({ periodId }) => periodId),
  );
  return trialBalances.map(({ id, periodId, createdAt, status }) => ({
    trialBalanceId: id,
    periodLabel: periods.find((period) => period.id === periodId)?.label ?? '—',
    createdAt,
    status,
  }));
}
