/*
 * Takes a bank statement from the file picker to saved rows. Opening parses the file in a worker
 * and keeps the result in a session under a token; preview and apply then name that token instead
 * of sending the file again. Apply computes the preview anew, so its matches and blockers are
 * those of the moment of saving. It saves the file first, then the statement that refers to it,
 * then the lines that refer to the statement.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  statementImportApply,
  statementImportClose,
  statementImportOpen,
  statementImportPreview,
} from '#shared/contracts/nakit/statements.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  STATEMENT_MAX_FILE_BYTES,
  STATEMENT_SESSION_TTL_MINUTES,
  STATEMENT_SESSIONS_PER_USER,
} from '#shared/nakit/ekstre/limits.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { bankStatements } from '../../db/schema/index.ts';
import { insertStatementLines } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { FileStore } from '../../files/file-store.ts';
import { FileSessions } from '../../files/lists/file-sessions.ts';
import { readPickedFile, TABLE_FILE_KINDS } from '../../files/lists/read-picked.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { matchFields } from './candidates.ts';
import { closingDayOf } from './closing-balance.ts';
import { computePreview, duplicateOf, type StatementFile } from './preview.ts';

const DIALOG = {
  title: 'Banka ekstresini seçin',
  filters: [
    { name: 'Banka ekstresi (CSV, MT940, Excel)', extensions: ['csv', 'txt', 'mt940', 'sta', 'xlsx', 'xls'] },
  ],
  akis: statementImportOpen.name,
};

/**
 * The 20 MB in the message is plain text, so it has to change together with
 * STATEMENT_MAX_FILE_BYTES. The same limit is applied again when the file is stored.
 */
export const FILE_RULES = {
  maxBytes: STATEMENT_MAX_FILE_BYTES.value,
  tooLarge: 'Dosya 20 MB sınırını aşıyor. Dönemi bölerek daha küçük bir dosya seçin.',
  noPdf: 'PDF ekstreler okunamaz.',
  help: 'Ekstreyi bankanızdan Excel, CSV ya da MT940 biçiminde indirip yeniden seçin.',
};

export const readStatementFile = (path: string, worker: ParseWorkerClient): Promise<StatementFile> =>
  readPickedFile(path, FILE_RULES, (bytes) => worker.run('parseStatementBytes', { bytes }));

export function registerStatementImport(router: Router, deps: ServiceDeps): void {
  const worker = new ParseWorkerClient(deps.logger);
  const sessions = new FileSessions<StatementFile>({
    perUser: STATEMENT_SESSIONS_PER_USER.value,
    ttlMinutes: STATEMENT_SESSION_TTL_MINUTES.value,
    expired: 'Dosya seçiminin süresi doldu. Ekstre dosyasını yeniden seçin.',
  });
  // The session is looked up by token and user together, so a token has to be used by the user who
  // opened it.
  const fileOf = ({ token }: { token: string }, ctx: HandlerContext) =>
    sessions.get(token, ctx.requireUser().id, ctx.nowDate.getTime()).file;

  // The slow work, picking and parsing, is done in prepare, whose result comes in as the third
  // argument; the handler itself has nothing to wait for. A cancelled dialog arrives as null and
  // opens no session.
  router.handle(
    statementImportOpen,
    (_input, ctx, file: StatementFile | null) =>
      file
        ? {
            ...file,
            status: 'ok' as const,
            token: sessions.open(ctx.requireUser().id, file, ctx.nowDate.getTime()).token,
            sizeBytes: file.buffer.byteLength,
            lineCount: file.lines.length,
            duplicate: duplicateOf(ctx, file.sha256),
          }
        : { status: 'iptal' as const },
    {
      async prepare() {
        const path = await deps.pickFile(DIALOG);
        return path ? readStatementFile(path, worker) : null;
      },
    },
  );
  router.handle(statementImportPreview, (input, ctx) => computePreview(ctx, fileOf(input, ctx), input));
  router.handle(statementImportApply, (input, ctx) => {
    const saved = commit(ctx, deps.files, fileOf(input, ctx), input);
    // Closing waits for the commit: if saving fails, the session is still there and the user can
    // try again without picking the file anew.
    ctx.afterCommit(() => sessions.close(input.token, ctx.requireUser().id));
    return saved;
  });
  router.handle(statementImportClose, ({ token }, ctx) => {
    sessions.close(token, ctx.requireUser().id);
    return { ok: true as const };
  });
}

function commit(
  ctx: HandlerContext,
  files: FileStore,
  file: StatementFile,
  input: InputOf<typeof statementImportApply>,
) {
  const { companyId, bankAccountId } = input;
  requireActiveCompany(ctx, companyId, 'ekstre');
  // Nothing is taken from the preview that the user saw: records may have changed since, and the
  // blockers have to hold now. If there are several, the first is reported.
  const { blockers, currency, lines, lineCount, ...reading } = computePreview(ctx, file, input);
  if (blockers.length) throw new ZvError('DOGRULAMA', blockers[0]);

  const {
    buffer,
    fileName,
    format,
    sha256,
    periodStart,
    periodEnd,
    openingMinor,
    closingMinor,
    openingDate,
  } = reading;
  // Comes before the statement because its row needs fileId.
  const { id: fileId } = files.save(ctx.repo, {
    companyId,
    buffer,
    originalName: fileName,
    purpose: 'ekstre',
    allowedKinds: TABLE_FILE_KINDS,
    maxBytes: FILE_RULES.maxBytes,
  });
  // The day stored can differ from the one in the file: a closing date of today may become
  // yesterday or null. closingDayOf needs the file's own date, so it gets `reading`, not
  // `content`.
  const closingDate = closingDayOf(reading, localDateIso(ctx.nowDate));
  // Shared by the row and its audit entry, so that both tell the same.
  const content = {
    format,
    currency,
    periodStart,
    periodEnd,
    openingMinor,
    closingMinor,
    openingDate,
    closingDate,
    lineCount,
  };
  const { id } = saveWithHistory(
    bankStatements,
    { companyId, bankAccountId, fileId, sha256, ...content, importedBy: ctx.repo.userId },
    ctx.repo,
  );
  // The nested match is taken off each line and put back as the columns that matchFields makes of
  // it.
  insertStatementLines(
    ctx.repo,
    id,
    lines.map(({ match, ...line }) => ({ ...line, ...matchFields(match, match.candidate) })),
  );
  // Counts the lines matched automatically; the rest are reported as unmatched. Of 40 lines with
  // 31 matched, 9 are left.
  const matched = lines.filter(({ match }) => match.status === 'otomatik').length;
  auditRecord(ctx, {
    table: 'bank_statements',
    id,
    companyId,
    after: { bankAccountId, fileName, ...content, matched },
  });
  veriDegisti(ctx, { companyId, periodId: null, turler: ['ekstre'] });
  return { statementId: id, lineCount, matched, unmatched: lineCount - matched };
}
