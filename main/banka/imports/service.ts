/*
 * Lets a user pick a list file, holds it under a token and describes its sheets, so that the
 * importers can preview and apply it later. The open handler's `prepare` step picks and reads the
 * file, and the handler itself puts it into the shared store and answers with the token. The
 * importers registered at the end reach the file through `sessions` with that token. Applying
 * stores the file for good and lets go of the held one after the commit.
 */
import { detectLcMapping } from '#shared/banka/liste/letters-of-credit.ts';
import { detectLimitMapping } from '#shared/banka/liste/limit-list.ts';
import {
  IMPORT_HEADER_SCAN_ROWS,
  IMPORT_MAX_FILE_BYTES,
  IMPORT_SESSION_TTL_MINUTES,
  IMPORT_SESSIONS_PER_USER,
} from '#shared/banka/liste/limits.ts';
import { isMapped, type Mapping, NO_MAPPING } from '#shared/banka/liste/mapping.ts';
import { detectPlanMapping } from '#shared/banka/liste/plan-headers.ts';
import { IMPORT_FIELDS, IMPORT_KIND_LABELS, type ImportKind } from '#shared/banka/liste/vocabulary.ts';
import { type BankImportSession, bankImportClose, bankImportOpen } from '#shared/contracts/banka/imports.ts';
import { cellText, type Row } from '#shared/sheets/sheet.ts';
import { type FileSession, FileSessions } from '../../files/lists/file-sessions.ts';
import { TABLE_FILE_KINDS } from '../../files/lists/read-picked.ts';
import type { Router } from '../../router/router.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { type ImportFile, type ImportSessions, readImportFile } from './import-file.ts';
import { registerLimitImport } from './limits.ts';
import { registerPlanImport } from './plan.ts';
import { registerDbsImport, registerLcImport } from './products.ts';

const FILTERS = [{ name: 'Excel veya CSV', extensions: ['xlsx', 'xls', 'csv'] }];
/** The headings may stand in the last row that is searched; a few rows of the table follow them. */
const PREVIEW_ROWS = IMPORT_HEADER_SCAN_ROWS.value + 5;

const DETECTORS: Readonly<Record<ImportKind, (rows: readonly Row[]) => Mapping>> = {
  limit: detectLimitMapping,
  // DBS sheets are read without a column mapping, so there is nothing to detect.
  dbs: () => NO_MAPPING,
  akreditif: detectLcMapping,
  plan: detectPlanMapping,
};

export function registerImportService(router: Router, deps: ServiceDeps): void {
  const worker = new ParseWorkerClient(deps.logger);
  const held = new FileSessions<ImportFile>({
    perUser: IMPORT_SESSIONS_PER_USER.value,
    ttlMinutes: IMPORT_SESSION_TTL_MINUTES.value,
    expired: 'Dosya seçiminin süresi doldu. Dosyayı yeniden seçin.',
  });
  // One object goes to all the importers, so they share the store that the open handler fills.
  const sessions: ImportSessions = {
    // The token is looked up together with the user's id, and the test on the kind keeps a file
    // that was opened for one list from being read as another.
    fileOf: (ctx, token, kind) =>
      held.get(token, ctx.requireUser().id, ctx.nowDate.getTime(), (file) => file.kind === kind).file,
    saveImportFile(ctx, { token, companyId }, { buffer, fileName, kind }) {
      // Closing waits for the commit. If a later write fails, the user still has the file open and
      // can try again without picking it anew.
      ctx.afterCommit(() => held.close(token, ctx.requireUser().id));
      const limits = { allowedKinds: TABLE_FILE_KINDS, maxBytes: IMPORT_MAX_FILE_BYTES.value };
      return deps.files.save(ctx.repo, {
        companyId,
        buffer,
        originalName: fileName,
        purpose: `banka_${kind}`,
        ...limits,
      }).id;
    },
  };

  router.handle(
    bankImportOpen,
    (_input, ctx, file: ImportFile | null) =>
      file
        ? sessionDto(held.open(ctx.requireUser().id, file, ctx.nowDate.getTime()))
        : { status: 'iptal' as const },
    {
      // Picking and reading are done before the handler runs. Without a path the file is null,
      // which the handler answers with `iptal`.
      async prepare({ kind }) {
        const title = `${IMPORT_KIND_LABELS[kind]} dosyasını seçin`;
        const path = await deps.pickFile({ title, filters: FILTERS, akis: bankImportOpen.name });
        return path ? readImportFile(path, kind, worker) : null;
      },
    },
  );
  router.handle(bankImportClose, ({ token }, ctx) => {
    held.close(token, ctx.requireUser().id);
    return { ok: true as const };
  });
  registerLimitImport(router, sessions);
  registerDbsImport(router, sessions);
  registerLcImport(router, sessions);
  registerPlanImport(router, sessions);
}

function sessionDto({ token, file }: FileSession<ImportFile>): BankImportSession {
  const { kind, fileName, buffer, warnings } = file;
  const fields = [...IMPORT_FIELDS[kind]];
  // Rows may differ in length, so the widest one gives the column count, and an empty sheet has 0.
  // `Array.from` also visits gaps in a sparse row, which `map` would leave as holes. The mapping
  // is detected on all rows, not on the preview's.
  const sheets = file.sheets.map(({ name, rows }) => ({
    name,
    rowCount: rows.length,
    columnCount: rows.reduce((widest, { length }) => Math.max(widest, length), 0),
    preview: rows.slice(0, PREVIEW_ROWS).map((row) => Array.from(row, cellText)),
    mapping: DETECTORS[kind](rows),
  }));
  // The first sheet on which all required fields were found is suggested, else the first sheet,
  // and an empty name if the file has none.
  const readable = sheets.find(({ mapping }) =>
    fields.every(({ key, required }) => !required || isMapped(mapping, key)),
  );
  const suggestedSheet = (readable ?? sheets[0])?.name ?? '';
  return {
    status: 'ok',
    token,
    kind,
    fileName,
    sizeBytes: buffer.byteLength,
    sheets,
    suggestedSheet,
    fields,
    warnings,
  };
}
