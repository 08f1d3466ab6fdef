/*
 * Records tax returns and changes their status, refusing what would count tax twice, declare a
 * period that isn't over or alter a closed month. A save first normalises its label and totals,
 * then passes the strict checks, then the doubts that a user may override, and only then writes
 * the row and its lines. A status change runs the same strict checks on the stored row, except
 * when it archives. Both end in one shared step that leaves the audit entry and tells the rest of
 * the program. The checks take a return as it would stand after the write, so they must run before
 * it.
 */
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { type DeclarationTotals, dogrula, storedTotals } from '#shared/beyanname/records/totals.ts';
import type { beyannameKaydet, beyannameSil, Declaration } from '#shared/contracts/beyanname/beyanname.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { addMonths, addMonthsClamped, monthEnd } from '#shared/dates/months.ts';
import { confirmationError } from '#shared/errors/confirmation.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { granularityOf, monthsOfPeriod, quarterOf } from '#shared/sirket/periods/period-label.ts';
import { FULL_YEAR_MONTHS, formatPeriod } from '#shared/sirket/periods/periods.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { karsilastirmaTetikleBeyanname } from '../../belge/comparisons.ts';
import { replaceDeclarationLines } from '../../db/stores/beyanname/declaration-lines.ts';
import { type DeclarationRow, getDeclaration, slotHolder } from '../../db/stores/beyanname/declarations.ts';
import {
  createDeclaration,
  setDeclarationStatus,
  updateDeclaration,
} from '../../db/stores/beyanname/filing.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { companyYears, namedFiscalYear, periodsOfFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { earlierClosing } from '../../sirket/companies/status.ts';
import { contradictionOf } from './carried-vat.ts';
import { quarterContradiction } from './set-off.ts';
import { rateContradiction } from './tax-rate.ts';
import { toDeclarationDto } from './view.ts';

type SaveInput = InputOf<typeof beyannameKaydet>;

const notFound = () => new ZvError('BULUNAMADI', bulunamadiIletisi('Beyanname kaydı'));

type FiledReturn = Pick<DeclarationRow, 'companyId' | 'kind' | 'periodLabel' | 'periodId' | 'filedAt'> & {
  status: SaveInput['status'];
};

/** The last day that a return declares. A fiscal year that ends early ends its month, its quarter and its year, too. */
function lastDeclaredDay(
  ctx: HandlerContext,
  { companyId, kind, periodLabel, periodId }: FiledReturn,
): string | null {
  const { db } = ctx;
  const years = companyYears(db, companyId);
  if (kind === 'kurumlar') {
    const { startDate, endDate } = namedFiscalYear(db, companyId, Number(periodLabel), periodId);
    // A company that has ended is opened again to record its last returns.
    const company = getCompany(db, companyId);
    const closedFrom = company && earlierClosing(ctx, company);
    // The day before the closing is the last one declared: a 2026 that closes from 10 May ends on
    // 9 May. A closing on the year's first day or outside the year leaves its end as it is.
    return closedFrom && closedFrom > startDate && closedFrom <= endDate ? addDays(closedFrom, -1) : endDate;
  }
  if (kind === 'gecici') return years.taxQuarterNamed(periodLabel)?.endDate ?? null;
  const months = monthsOfPeriod(periodLabel);
  const [first, last] = [months[0], months.at(-1)];
  // Null means that no end is known, and the caller then skips its check of the period.
  if (kind === 'diger' || !first || !last) return null;
  const { startDate, endDate } = years.fiscalYearAt(`${first}-01`);
  // A year is short when the day after its end comes before its start plus a full year. From 1
  // January to 9 May 2026 that is 10 May against 1 January 2027, so the return for May ends on the
  // 9th instead of the 31st. A full year gives two equal days and isn't short.
  const isShort = addDays(endDate, 1) < addMonthsClamped(startDate, FULL_YEAR_MONTHS);
  return isShort && endDate < monthEnd(last) ? endDate : monthEnd(last);
}

/** A month that isn't over can't have been declared, nor can a day to come be that of filing. */
export function assertNotFiledAhead(ctx: HandlerContext, filed: FiledReturn): void {
  const { status, filedAt } = filed;
  if (status !== 'verildi') return;
  const today = localDateIso(ctx.nowDate);
  if (filedAt && filedAt > today) throw fieldError('filedAt', 'Veriliş tarihi bugünden sonra olamaz.');
  const last = lastDeclaredDay(ctx, filed);
  // The last day itself still belongs to the period: a return for January is refused on 31 January
  // and accepted from 1 February. ISO dates compare correctly as text.
  if (last && last >= today)
    throw fieldError(
      'periodLabel',
      `Dönem ${formatDateTR(last)} gününde biter; beyannamesi o günden önce verilmiş olamaz. Dönemi denetleyin ya da kaydı taslak olarak saklayın.`,
    );
}

/** What was filed in a month that is closed since stays: only a return that is filed later corrects it. One recorded late is no change. */
export function assertMonthsOpen(
  ctx: HandlerContext,
  filed: FiledReturn & Partial<Pick<DeclarationRow, 'note'>>,
  changed?: DeclarationRow,
): void {
  const { companyId, status, filedAt } = filed;
  // The month of the row about to change counts first. Without a filing date, the local day on
  // which it was recorded stands in.
  if (changed?.status === 'verildi' || changed?.status === 'duzeltme')
    ctx.assertMonthOpen(companyId, changed.filedAt ?? localDateIso(new Date(changed.createdAt)));
  // A new filing touches a closed month only where another return already holds its place. A first
  // one passes, and so does one without a filing date.
  if (status === 'verildi' && filedAt && slotHolder(ctx.db, { note: null, ...filed }, status))
    ctx.assertMonthOpen(companyId, filedAt);
}

/** Who pays withheld tax by the quarter files its first two months for the premiums alone. */
const isForPremiums = (kind: DeclarationKind, month: string, totals: DeclarationTotals): boolean =>
  kind === 'muhtasar' &&
  !totals.toplamMinor &&
  !totals.odenecekMinor &&
  monthsOfPeriod(quarterOf(month)).at(-1) !== month;

/** A quarter's return declares what its months' own ones would declare again. */
export function assertDeclaredOnce(
  { db }: HandlerContext,
  { companyId, kind, periodLabel, status }: FiledReturn,
  totals: DeclarationTotals,
): void {
  if (status !== 'verildi' || (kind !== 'kdv1' && kind !== 'muhtasar')) return;
  // Looks for a filed return of the same kind under another label, so that months and quarters can
  // be checked against each other in both directions.
  const filedFor = (label: string) =>
    slotHolder(db, { companyId, kind, periodLabel: label, periodId: null }, 'verildi');
  const length = granularityOf(periodLabel);
  const quarter = quarterOf(periodLabel);
  // With a return for 2026-Q1 on record, one for 2026-01 is refused. A muhtasar without tax passes
  // for January and February, but not for March, the month in which the quarter's tax is declared.
  if (length === 'ay' && filedFor(quarter) && !isForPremiums(kind, periodLabel, totals))
    throw fieldError(
      'periodLabel',
      `Bu ayı içeren ${quarter} beyannamesi kayıtlı; ayın vergisi iki kez sayılırdı. Beyannameler aylık veriliyorsa önce o kaydı arşive alın.`,
    );
  if (length !== 'ceyrek') return;
  // The other direction: one month with its own return is enough to refuse the quarter, unless
  // that return was for premiums alone.
  const filed = monthsOfPeriod(periodLabel).filter((month) => {
    const row = filedFor(month);
    return row && !isForPremiums(kind, month, storedTotals(row));
  });
  if (filed.length)
    throw fieldError(
      'periodLabel',
      `Bu çeyreğin ${filed.join(', ')} dönemi için ayrı beyanname kayıtlı; üç aylık beyanname öteki ayları da verilmiş gösterirdi. Kalan ayları ayrı ayrı ekleyin.`,
    );
}

/**
 * Staff in the areas of several tax offices is declared to each of them (GVK md. 98), in its own time: what comes then beside a
 * month's return may be no correction, and would take away the other office's tax.
 */
function branchDoubt({ db }: HandlerContext, filed: FiledReturn, totals: DeclarationTotals): string | null {
  const { kind, periodLabel, status, filedAt } = filed;
  if (kind !== 'muhtasar' || status !== 'verildi') return null;
  const standing = slotHolder(db, { ...filed, note: null }, status);
  const [before, now] = [standing && storedTotals(standing), totals].map((one) => one?.odenecekMinor);
  const lastMonth = monthsOfPeriod(periodLabel).at(-1);
  // The end of the following month is the limit: for 2026-03, a filing up to 30 April may belong
  // to another office, while a later one is taken as a correction. An unknown date counts as in
  // time.
  const isInTime = !filedAt || !lastMonth || filedAt <= monthEnd(addMonths(lastMonth, 1));
  // Two different amounts are needed for a doubt. A missing or zero tax on either side, or the
  // same tax on both, raises none.
  if (!before || !now || before === now || !isInTime) return null;
  return `Bu dönemin ${formatMoneyMinor(before, 'TRY')} vergili beyannamesi kayıtlı; ${formatMoneyMinor(now, 'TRY')} vergili bu kayıt onun yerini alır. Başka bir vergi dairesine verilen ayrı beyannameyse (GVK md. 98) vazgeçin; kayıtlı beyannameyi değiştirip ikisinin toplamını yazın. Düzeltmeyse yeniden kaydedin.`;
}

/** Every write of a user ends here. */
export function declarationWritten(
  ctx: HandlerContext,
  row: DeclarationRow,
  audit: { before?: unknown; after: unknown; reason?: string },
): Declaration {
  // Callers hand over the row as the store returned it, after the write, since the audit, the
  // comparisons and the answer to the client are all made from it.
  const { id, companyId, periodId } = row;
  auditRecord(ctx, { table: 'declarations', id, companyId, ...audit });
  karsilastirmaTetikleBeyanname(ctx, companyId, row.periodLabel);
  veriDegisti(ctx, { companyId, periodId, turler: ['beyanname'] });
  return toDeclarationDto(ctx, row);
}

function requireChangeable(ctx: HandlerContext, id: string, input: SaveInput, label: string) {
  if (!ctx.hasPermission('edit'))
    throw new ZvError('YETKI_YOK', "Mevcut beyanname kaydını değiştirmek için 'Düzenleme' yetkisi gerekir.", {
      permission: 'edit',
    });
  const stored = getDeclaration(ctx.db, id);
  // A missing record and one of another company give the same error, so the answer doesn't tell
  // that the id exists elsewhere.
  if (stored?.companyId !== input.companyId) throw notFound();
  if (input.version === null)
    throw new ZvError('DOGRULAMA', 'Güncelleme için kaydın sürüm bilgisi gereklidir.');
  // The label compared is the normalised one, so another spelling of the same period is no change.
  if (stored.kind !== input.kind || stored.periodLabel !== label)
    throw fieldError(
      'periodLabel',
      'Beyannamenin türü ve dönemi sonradan değiştirilemez. Yanlış girildiyse kaydı arşive alıp doğru dönemle yeniden kaydedin.',
    );
  if (stored.status === 'yerini_aldi')
    throw new ZvError(
      'DOGRULAMA',
      'Bu tahmin yerini gerçek beyannameye bıraktı; o beyannamenin kaydını değiştirin.',
    );
  // This is the version that the caller sent, not the one just read: only the former tells which
  // state of the record the user had seen.
  return { id, version: input.version };
}

/** The fiscal year of a corporate tax return; a liquidation that begins in a year makes two of its name. */
function declaredYear(
  { db }: HandlerContext,
  { companyId, kind, periodId }: SaveInput,
  label: string,
): FiscalPeriodRow | undefined {
  const years = kind === 'kurumlar' ? periodsOfFiscalYear(db, companyId, Number(label)) : [];
  // With a single year of that name, the periodId sent is ignored; with several it must match one
  // of them. Other kinds, and a name without a year, give undefined, which is saved as a null
  // period.
  const chosen = years.length > 1 ? years.find(({ id }) => id === periodId) : years[0];
  if (years.length > 1 && !chosen)
    throw fieldError(
      'periodId',
      `${label} adını taşıyan ${years.length} hesap dönemi var (${years.map(formatPeriod).join(', ')}). Beyannamenin hangisine ait olduğunu seçin.`,
    );
  return chosen;
}

export function saveDeclaration(input: SaveInput, ctx: HandlerContext): Declaration {
  const { id, companyId, kind, source, sourceLabel, sha256, status, filedAt, note, lines } = input;
  requireActiveCompany(ctx, companyId);
  const { label: periodLabel, totals } = dogrula(kind, input.periodLabel, input.totals);
  const stored = id ? getDeclaration(ctx.db, id) : undefined;
  // A stored record keeps its fiscal period; only a new one has it worked out from the input.
  const periodId = stored ? stored.periodId : (declaredYear(ctx, input, periodLabel)?.id ?? null);
  const declared = { companyId, kind, periodLabel, periodId, status, filedAt };
  assertNotFiledAhead(ctx, declared);
  assertDeclaredOnce(ctx, declared, totals);
  // The canonical form gives equal totals equal text, which the comparison with the stored
  // totalsJson further down relies on.
  const values = { source, sourceLabel, sha256, status, filedAt, note, totalsJson: canonicalJson(totals) };
  // The return in the shape of a stored row, so that the contradiction checks can read it before
  // it is saved.
  const asRow = { ...declared, ...values, updatedAt: ctx.repo.now };
  // The same file may have been uploaded for its tables, too: that is no correction.
  const uploaded =
    id || status !== 'verildi' || !sha256 ? undefined : slotHolder(ctx.db, { ...declared, note }, status);
  // Equal hashes make this save an update of the row that holds the place, where it would
  // otherwise create a new return beside it.
  const ofSameFile = uploaded?.sha256 === sha256 ? uploaded : undefined;
  if (!input.acceptDoubts) {
    // For a gecici return the quarter is checked first and the rate only if that finds nothing, so
    // the user is asked about one contradiction at a time.
    const ofProfit = () =>
      (kind === 'gecici' ? quarterContradiction(ctx.db, asRow) : null) ?? rateContradiction(ctx.db, asRow);
    const isOfProfit = (kind === 'gecici' || kind === 'kurumlar') && status === 'verildi';
    const contradiction = kind === 'kdv1' ? contradictionOf(ctx.db, asRow) : isOfProfit ? ofProfit() : null;
    if (contradiction)
      throw confirmationError(`${contradiction} Beyannamede de böyle yazıyorsa yeniden kaydedin.`);
    // A record that is edited, or uploaded again from the same file, doesn't compete with another
    // office's return, so the question is left out.
    const ofBranch = id || ofSameFile ? null : branchDoubt(ctx, declared, totals);
    if (ofBranch) throw confirmationError(ofBranch);
  }
  const before = stored ?? ofSameFile;
  // An edit goes on with the version from the input; the same file uploaded again uses the version
  // of the row found above.
  const changed = id ? requireChangeable(ctx, id, input, periodLabel) : ofSameFile;
  // This has to come before the write, while the place is still held by the return that would give
  // way.
  assertMonthsOpen(ctx, { ...declared, note }, before);
  const { row, superseded } = changed
    ? updateDeclaration(
        ctx.repo,
        { id: changed.id, version: changed.version, ...values },
        'Beyanname kaydı güncellendi',
      )
    : createDeclaration(
        ctx.repo,
        { companyId, periodId, kind, periodLabel, ...values },
        'Beyanname kaydı elle/dosyadan girildi',
      );
  // The lines of an estimate or a calculation repeat its own amounts.
  const isOther = before && (before.source === 'turetilmis' || before.totalsJson !== values.totalsJson);
  // Lines that are sent replace the old ones, even when the list is empty. Without any sent, a
  // changed total clears the old lines, which would no longer add up to it, while a change of the
  // note alone gives null and leaves them.
  const newLines = lines ?? (isOther ? [] : null);
  if (newLines) replaceDeclarationLines(ctx.repo, row.id, newLines, 'Beyanname satırları yenilendi');
  return declarationWritten(ctx, row, {
    after: { kind, periodLabel, source, status, filedAt, totals, superseded: superseded?.id ?? null },
  });
}

export function changeDeclarationStatus(
  { id, version, status, reason }: InputOf<typeof beyannameSil>,
  ctx: HandlerContext,
): Declaration {
  const stored = getDeclaration(ctx.db, id);
  if (!stored) throw notFound();
  const { companyId } = stored;
  // The input names no company, so access is checked against that of the stored row.
  ctx.assertCompanyAccess(companyId);
  // Archiving needs its own permission but no active company, so records of a closed company can
  // still be put away.
  if (status === 'arsiv') {
    if (!ctx.hasPermission('delete'))
      throw new ZvError('YETKI_YOK', "Kaydı arşive almak için 'Arşivleme ve silme' yetkisi gerekir.", {
        permission: 'delete',
      });
  } else {
    requireActiveCompany(ctx, companyId);
    if (stored.source === 'turetilmis')
      throw new ZvError(
        'DOGRULAMA',
        'Tahmin, verilmiş ya da taslak beyanname sayılamaz. Beyannameyi kendi tutarlarıyla kaydedin.',
      );
    // The stored row is checked as if it already had the new status; with its present one, a draft
    // would pass unseen.
    assertNotFiledAhead(ctx, { ...stored, status });
    assertDeclaredOnce(ctx, { ...stored, status }, storedTotals(stored));
  }
  // Passing taslak switches off the check for a new filing, so only the month of the stored row
  // counts, and only if that row was filed or is a correction.
  assertMonthsOpen(ctx, { ...stored, status: 'taslak' }, stored);
  const row = setDeclarationStatus(ctx.repo, id, version, status, reason);
  return declarationWritten(ctx, row, { before: { status: stored.status }, after: { status }, reason });
}
