/*
 * Turns an upload session into what a draft is created from: a source type, a label for the user
 * and an outcome with its lines. A session with a spread reading goes by the chosen period column,
 * whose rows are parsed as a manual entry; any other session hands over the outcome it already
 * carries. On both paths the outcome passes through `withLines`, and a session that yields no
 * figures throws instead of giving an empty source.
 */
import { DETECTED_KIND_LABELS } from '#shared/belge/taninma/detected-kind.ts';
import { parseManualEntry } from '#shared/belge/taninma/manual-entry.ts';
import type { ParseHints } from '#shared/belge/taninma/outcome.ts';
import { interimEnd } from '#shared/belge/taninma/spread/cells.ts';
import type { SpreadReading } from '#shared/belge/taninma/spread/read-template.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { UPLOAD_MAX_FILE_BYTES } from '../uploads/limits.ts';
import { UPLOAD_FILE_KINDS } from '../uploads/read-upload.ts';
import { purposeOf } from '../uploads/session-dto.ts';
import type { UploadSession } from '../uploads/sessions.ts';
import { type DraftSource, withLines } from './create.ts';

/** What an opened file gives for a draft; of a spread template one of its periods. */
export const uploadedSource = (
  session: UploadSession,
  spreadColumn: string | null,
  hints: ParseHints,
): DraftSource =>
  session.spread ? spreadSource(session, session.spread, spreadColumn, hints) : fileSource(session);

function fileSource({ outcome, fileName, fileFormat, ocr }: UploadSession): DraftSource {
  if (!outcome) throw new ZvError('DOGRULAMA', 'Dosya ayrıştırılamadı. Dosyayı yeniden seçin.');
  // `fileName` is added for a detected `MIZAN` alone; for other kinds `false` is spread, which
  // adds no key at all.
  return {
    sourceType: fileFormat,
    sourceLabel: `${fileName} · ${DETECTED_KIND_LABELS[outcome.detectedKind]}${ocr ? ' (OCR)' : ''}`,
    outcome: withLines(outcome),
    ...(outcome.detectedKind === 'MIZAN' && { fileName }),
  };
}

function spreadSource(
  { fileName }: UploadSession,
  { periods }: SpreadReading,
  spreadColumn: string | null,
  hints: ParseHints,
): DraftSource {
  // With `null`, or a column the template lacks, no period matches and the error lands on the
  // `spreadColumn` field. No period is ever chosen on the user's behalf.
  const period = periods.find(({ column }) => column === spreadColumn);
  if (!period)
    throw fieldError('spreadColumn', 'Spread şablonunda okunacak dönem sütununu seçin.', {
      issue: 'Dönem sütununu seçin.',
    });
  const { column, label, rows, filledCount } = period;
  if (!filledCount) throw new ZvError('DOGRULAMA', `${label} sütununda girilmiş tutar yok.`);
  // When `interimEnd` gives a day, it replaces the outcome's title dates as both start and end;
  // otherwise the outcome stays as parsed.
  const lastDay = interimEnd(period);
  const outcome = withLines(parseManualEntry(rows, `Spread Excel — ${label}`, hints));
  return {
    sourceType: 'spread',
    sourceLabel: `${fileName} · Spread ${column} sütunu (${label})`,
    outcome: { ...outcome, ...(lastDay && { titleDates: { from: lastDay, to: lastDay } }) },
  };
}

/** The file as it goes to the file store. */
export const storedFileOf = (session: UploadSession) => ({
  buffer: session.buffer,
  originalName: session.fileName,
  purpose: purposeOf(session),
  allowedKinds: UPLOAD_FILE_KINDS,
  maxBytes: UPLOAD_MAX_FILE_BYTES.value,
});
