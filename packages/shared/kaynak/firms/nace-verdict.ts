/*
 * Turns what was read from a firm card's activity column into a verdict: whether the column
 * exists, the raw value, the formatted code, a message and, when a company is given, a suggestion
 * to confirm. The cases run from least known to most known, and a case that fails returns early
 * with its own message and the facts gathered so far. A later case can therefore rely on what the
 * earlier ones ruled out, so their order matters.
 */
import type { FirmCardValues } from '../../sirket/companies/firm-info.ts';
import { formatNaceNumber, type NaceOnCard } from '../../sirket/companies/nace.ts';
import { buildNaceSuggestion, type NaceSuggestion } from '../../sirket/companies/nace-suggestion.ts';
import { type AccountingProgram, KAYNAK_PROGRAM_LABELS } from '../programs.ts';

export interface FirmInfoRead {
  /** Database, schema and table; none when no card was found. */
  origin: string | null;
  activity: { column: string; value: string | null } | null;
  values: FirmCardValues;
}

export interface NaceVerdict {
  /** The card has a column for it. */
  alanVar: boolean;
  code: string | null;
  raw: string | null;
  column: string | null;
  message: string;
  suggestion: NaceSuggestion | null;
}

export function describeFirmNace(
  { origin, activity }: FirmInfoRead,
  context?: { program: AccountingProgram; company: NaceOnCard },
): NaceVerdict {
  const none = { alanVar: false, code: null, raw: null, column: null, suggestion: null };
  if (!origin) return { ...none, message: 'Firma kartı programda bulunamadığı için NACE bilgisi okunamadı.' };
  if (!activity)
    return {
      ...none,
      message: 'Programın firma kartında faaliyet / NACE alanı yok; programda bu bilgi yok.',
    };
  const { column, value: raw } = activity;
  // From here on the column is known, so the remaining results carry its name and the raw value,
  // even when the firm left it empty.
  const seen = { ...none, alanVar: true, column, raw };
  if (!raw)
    return {
      ...seen,
      message: `Programın firma kartında NACE alanı (${column}) var ama bu firmada boş; öneri yapılamadı.`,
    };
  const code = formatNaceNumber(raw);
  if (!code)
    return {
      ...seen,
      message: `Programdaki değer (${raw}) NACE kodu biçimine (ör. 62.01.01) uymuyor; öneri yapılmadı.`,
    };
  // Without a context there is no company to suggest for, and the result holds null. The first
  // warning compares digits only: if 11101 comes back as 01.11.01, then 011101 differs from 11101
  // and the added zero is reported; 62.01.01 read from 620101 gives no such warning.
  const suggestion =
    context &&
    buildNaceSuggestion({
      code,
      name: null,
      evidence: `${column}: ${raw}`,
      source: 'muhasebe_programi',
      detail: `${KAYNAK_PROGRAM_LABELS[context.program]} · ${origin}.${column}`,
      classification: null,
      confidence: 'orta',
      warnings: [
        ...(code.replaceAll('.', '') === raw.replace(/\D/g, '')
          ? []
          : [
              `Programdaki değer (${raw}) bir hane eksik; başındaki sıfır tamamlandı. Kodu belgeden kontrol edin.`,
            ]),
        'Programın firma kartı kodun sınıflama sürümünü (NACE Rev.2, Rev.2.1 veya US-97) yazmıyor; sürümü onay sırasında siz belirtmelisiniz.',
      ],
      fileId: null,
      company: context.company,
    });
  return {
    ...seen,
    code,
    suggestion: suggestion ?? null,
    message: `Programın firma kartında NACE alanı (${column}): ${raw}. Onaylarsanız kod şirket kartına "muhasebe programı" kaynağıyla yazılır; sınıflama sürümü programda yazmadığı için sürümü siz belirtirsiniz.`,
  };
}
