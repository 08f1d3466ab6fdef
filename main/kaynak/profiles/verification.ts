// A mapping is proved by the trial balance that it yields: first seen, then held against the program's own.
import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { MizanFormatError, parseMizanMatrix } from '#shared/belge/taninma/mizan/parse-matrix.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  kaynakExcelDogrula,
  kaynakMizanOnizle,
  type TrialBalancePreview,
} from '#shared/contracts/kaynak/kesif.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { QUERY_IDS } from '#shared/kaynak/sql/task.ts';
import { compareWithExcel } from '#shared/kaynak/sync/excel-comparison.ts';
import { figure } from '#shared/money/figure.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { detectFileFormat } from '#workers/parse/file-format.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { dataSources, sourceProfiles } from '../../db/schema/index.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import type { HandlerContext } from '../../router/context.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { TaskFailedError } from '../../runtime/threads/task-errors.ts';
import type { KaynakRuntime } from '../runtime.ts';
import { requireSource } from '../sources/source.ts';
import { auditRead, readAsJob } from '../sql/read.ts';
import { requireMapping } from '../sync/period.ts';
import { CUT_READ, readTrialBalance, type SourceRead } from '../sync/read.ts';
import { sourceLabelOf } from '../sync/write.ts';
import { UNVERIFIED } from './profile.ts';

type Range = InputOf<typeof kaynakMizanOnizle>;

/**
 * Given to requireMapping, which needs one text for a source without a profile and another for a
 * profile that holds only candidates.
 */
const REFUSALS = {
  noProfile: 'Kaynağın eşlemesi yok. Önce Keşif ve eşleme adımında tabloları eşleyip kaydedin.',
  noMapping:
    'Seçili profil yalnız keşif adaylarını içeriyor (eşleme yok). Keşif ve eşleme adımında eşlemeyi kaydedin.',
};
const UNREADABLE = 'Excel mizanı okunamadı. Mizanı programdan yeniden Excel veya CSV olarak alıp deneyin.';
const LARGEST_EXCEL_BYTES = 20 * 1024 * 1024;
/**
 * Limits how many unreadable rows are named, so a file broken throughout doesn't flood the
 * warnings.
 */
const NAMED_ROW_ERRORS = 5;

export function registerVerificationHandlers(runtime: KaynakRuntime): void {
  // The second pair of parentheses starts the read that mappedRead has only prepared.
  runtime.router.handle(kaynakMizanOnizle, previewDto, {
    prepare: (range, ctx) => mappedRead(runtime, range, ctx)(),
  });
  runtime.router.handle(kaynakExcelDogrula, decide, {
    prepare: (range, ctx) => compare(runtime, range, ctx),
  });
}

/** Refuses a source without a mapping at once, and reads it when asked. */
function mappedRead(runtime: KaynakRuntime, range: Range, ctx: HandlerContext) {
  const source = requireSource(ctx, range.sourceId);
  const mapped = requireMapping(runtime, ctx.db, source, REFUSALS);
  // A range may begin within a year, whose earlier income is not yet a past year's result.
  const yearStart = companyYears(ctx.db, source.companyId).fiscalYearAt(range.periodStart).startDate;
  // Nothing is read from the source until this function is called. That lets compare refuse an
  // unmapped source first, then ask for the file, and start the job last.
  return async () => ({
    profile: mapped.profile,
    read: await readAsJob(runtime, ctx, range.jobId, (read) =>
      readTrialBalance(
        read,
        mapped,
        { ...range, yearStart, asPrinted: true },
        { includeJournal: false, now: ctx.now },
      ),
    ),
  });
}
type MappedRead = Awaited<ReturnType<ReturnType<typeof mappedRead>>>;

const rangeLabel = ({ periodStart, periodEnd }: Range) =>
  `${formatDate(periodStart)} – ${formatDate(periodEnd)}`;
/**
 * The audit counts the lines read from the source, not the trial balance lines derived from them.
 */
const readDetails = ({ derived, durationMs }: SourceRead) => ({
  rows: { [QUERY_IDS.lines]: derived.stats.readLines },
  durationMs,
});

function previewDto(range: Range, ctx: HandlerContext, { profile, read }: MappedRead): TrialBalancePreview {
  const source = requireSource(ctx, range.sourceId);
  const { lines, totals, stats, warnings } = read.derived;
  const sourceLabel = sourceLabelOf(ctx.db, source, rangeLabel(range), ctx.now);
  // The four totals cite the same record, whose label names the source and the range.
  const sources = [src('kayit', source.id, sourceLabel, { table: 'data_sources' })];
  // Totals arrive in minor units and are converted for display. If the read was cut short, each
  // total is marked 'kismi' with the reason, because a sum over part of the lines must not pass
  // for the whole.
  const total = (minor: number) => {
    const whole = figure(minorToDecimal(minor), sources, { unit: 'para' });
    return toFigureDto(read.truncated ? { ...whole, status: 'kismi', note: CUT_READ } : whole);
  };
  // Failed checks of severity WARNING are put in front of the warnings from the derivation.
  const doubts = read.guard.checks.filter(({ passed, severity }) => !passed && severity === 'WARNING');
  auditRead(ctx, source, readDetails(read));
  // A preview changes no verification; it reports the state of the profile that was read.
  return {
    sourceLabel,
    profileVerified: profile.verified === 'dogrulandi',
    lines,
    totals: {
      debitTotal: total(totals.debitTotal),
      creditTotal: total(totals.creditTotal),
      debitBalance: total(totals.debitBalance),
      creditBalance: total(totals.creditBalance),
    },
    stats,
    warnings: [...doubts.map(({ label, detail }) => `${label}: ${detail ?? ''}`), ...warnings],
    readAt: ctx.now,
    durationMs: read.durationMs,
  };
}

/**
 * Turns the picked file into trial balance lines, with the cheap tests first: the size before the
 * file is loaded, the format before a worker parses it. Refusals are ZvErrors with a text for the
 * user.
 */
async function readExcelMizan({ deps: { logger } }: KaynakRuntime, path: string) {
  const { size } = await stat(path);
  if (!size) throw new ZvError('DOGRULAMA', 'Seçilen dosya boş.');
  if (size > LARGEST_EXCEL_BYTES) throw new ZvError('DOGRULAMA', 'Excel dosyası 20 MB sınırını aşıyor.');
  const bytes = await readFile(path);
  // Judged by the content and not by the extension, so a PDF renamed to .xlsx is refused here too.
  const format = detectFileFormat(bytes);
  if (format === 'pdf')
    throw new ZvError('DOGRULAMA', 'Mizan Excel (.xlsx, .xls) veya CSV dosyası olmalıdır.');
  try {
    const { sheets } = await new ParseWorkerClient(logger).run('sheets', {
      bytes,
      format,
      csvSheetName: 'CSV',
    });
    const { lines, columns, parseErrors, questions } = parseMizanMatrix(sheets, { detectProgram: true });
    // An open question means that the parser couldn't settle on a sheet or column by itself. There
    // is no step here in which the user could answer, so the first question becomes a refusal that
    // says how to prepare the file.
    if (questions[0])
      throw new ZvError(
        'DOGRULAMA',
        `${questions[0].text} Dosyada yalnız o sayfayı ya da sütunu bırakıp yeniden seçin.`,
      );
    return {
      lines,
      totals: columns.debit !== undefined && columns.credit !== undefined,
      fileName: basename(path),
      warnings: parseErrors
        .slice(0, NAMED_ROW_ERRORS)
        .map(({ rowNo, message }) => `Excel satırı ${rowNo} okunamadı: ${message}`),
    };
  } catch (error) {
    // Refusals raised above pass unchanged, and the messages of worker and format errors are
    // handed to the user. Whatever else goes wrong is logged, and the user gets the general text
    // instead.
    if (error instanceof ZvError) throw error;
    if (error instanceof TaskFailedError || error instanceof MizanFormatError)
      throw new ZvError('DOGRULAMA', error.message);
    logger.warn('Excel mizanı ayrıştırılamadı.', error);
    throw new ZvError('DOGRULAMA', UNREADABLE);
  }
}

async function compare(runtime: KaynakRuntime, range: Range, ctx: HandlerContext) {
  // Throws for a source without a mapping before the file dialog opens. The source itself is read
  // last, so a cancelled dialog or an unreadable file costs no query.
  const readSource = mappedRead(runtime, range, ctx);
  const path = await runtime.pickFile('Programdan alınan aynı dönem mizan Excel dosyasını seçin', [
    { name: 'Mizan Excel veya CSV', extensions: ['xlsx', 'xls', 'csv'] },
  ]);
  // Null travels on to decide, which reports it as 'iptal' without writing or auditing anything.
  if (!path) return null;
  const excel = await readExcelMizan(runtime, path);
  const { profile, read } = await readSource();
  return {
    profile,
    read,
    excel,
    comparison: compareWithExcel(read.derived.lines, excel.lines, excel.totals),
  };
}

/** Written at the version that was read: the verdict says nothing of a mapping that changed meanwhile. */
function decide(
  range: Range,
  ctx: HandlerContext,
  found: Awaited<ReturnType<typeof compare>>,
): ResultOf<typeof kaynakExcelDogrula> {
  if (!found) return { status: 'iptal' };
  const { repo } = ctx;
  // Loaded anew, so that the schedule and version used below are the present ones, not those from
  // before the dialog and the read.
  const source = requireSource(ctx, range.sourceId);
  const { profile, read, excel, comparison } = found;
  const { id, version } = profile;
  const { fileName } = excel;
  const { zero, compared, equal } = comparison.summary;
  // Three outcomes follow. No difference verifies the profile, and does so again with a new date
  // if it was verified already. A difference withdraws an existing verification. A difference on
  // an unverified profile changes no profile, yet is audited and reported like the others.
  if (zero) {
    // For 412 compared accounts the note ends in '412 hesap, fark 0', after the file's name and
    // the range.
    const verificationNote = `${fileName} · ${rangeLabel(range)} · ${formatInteger(compared)} hesap, fark 0`;
    const verified = {
      verified: 'dogrulandi',
      verifiedAt: ctx.now,
      verifiedBy: repo.userId,
      verificationNote,
    } as const;
    saveWithHistory(
      sourceProfiles,
      { id, version, ...verified },
      repo,
      'Excel mizanıyla fark sıfır: profil doğrulandı',
    );
  } else if (profile.verified === 'dogrulandi') {
    // The note has to follow the spread, because UNVERIFIED would otherwise reset it to null.
    const lost = { id, version, ...UNVERIFIED, verificationNote: `${fileName}: fark bulundu` };
    saveWithHistory(sourceProfiles, lost, repo, 'Excel mizanıyla fark bulundu: doğrulama kaldırıldı');
    // A source whose schedule is already off is left alone and gets no needless history entry.
    if (source.schedule !== 'kapali')
      saveWithHistory(
        dataSources,
        { id: source.id, version: source.version, schedule: 'kapali' },
        repo,
        'Profil doğrulaması kalktığı için zamanlama kapatıldı',
      );
  }
  // With 412 accounts compared and 409 equal, farkliHesap is 3.
  const extra = {
    excel: fileName,
    farkSifir: zero,
    karsilastirilan: compared,
    farkliHesap: compared - equal,
  };
  auditRead(ctx, source, { ...readDetails(read), extra });
  const warnings = [...excel.warnings, ...read.derived.warnings];
  // The branches above leave the profile verified exactly when the difference is zero, so zero can
  // be returned as its state without loading it again.
  return { status: 'ok', comparison: { ...comparison, fileName, warnings, profileVerified: zero } };
}
