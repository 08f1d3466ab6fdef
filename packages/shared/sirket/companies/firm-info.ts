import { type Company, companyInputSchema } from '../../contracts/sirket/companies.ts';
import {
  COMPANY_SOURCE_FIELD_LABELS,
  COMPANY_SOURCE_FIELDS,
  type CompanySourceField,
} from './source-fields.ts';

export type FirmFieldStatus = 'bulunamadi' | 'bos' | 'gecersiz' | 'ayni' | 'farkli';

/** What an accounting program's firm card holds; a field for which it has no column is missing. */
export type FirmCardValues = Partial<Record<CompanySourceField, { column: string; value: string | null }>>;

/** A field of the company card beside the same field of the firm card. */
export interface FirmFieldJudgement {
  key: CompanySourceField;
  label: string;
  current: string | null;
  source: string | null;
  column: string | null;
  status: FirmFieldStatus;
  message: string;
}

export type ApplicableValues = Partial<Record<CompanySourceField, string>>;

/** Compares the firm card with the company card; `values` holds all that may be written from it. */
export function evaluateFirmInfo(
  company: Pick<Company, CompanySourceField>,
  card: FirmCardValues,
): { fields: FirmFieldJudgement[]; values: ApplicableValues } {
  const fields = COMPANY_SOURCE_FIELDS.map((key) => {
    const current = company[key] || null;
    return { key, label: COMPANY_SOURCE_FIELD_LABELS[key], current, ...judge(key, current, card[key]) };
  });
  const values: ApplicableValues = {};
  for (const { key, status, source } of fields) if (status === 'farkli' && source) values[key] = source;
  return { fields, values };
}

type Verdict = Pick<FirmFieldJudgement, 'source' | 'column' | 'status' | 'message'>;

function judge(
  key: CompanySourceField,
  current: string | null,
  cell: FirmCardValues[CompanySourceField],
): Verdict {
  if (!cell) return { source: null, column: null, status: 'bulunamadi', message: 'Kaynakta bulunamadı.' };
  const { column, value: raw } = cell;
  if (!raw) return { source: null, column, status: 'bos', message: 'Kaynakta bu alan boş.' };

  const { data: source, error } = companyInputSchema.shape[key].safeParse(normalised(key, raw));
  if (!source) {
    const reason = error ? (error.issues[0]?.message ?? 'biçim geçersiz') : 'değer boş';
    const message = `Kaynaktaki değer biçime uymuyor ve yazılmaz: ${reason}`;
    return { source: raw, column, status: 'gecersiz', message };
  }
  if (source === current) return { source, column, status: 'ayni', message: 'Şirketteki değerle aynı.' };
  const message = current
    ? 'Kaynaktaki değer şirketteki değerden farklı.'
    : 'Şirkette bu alan boş; kaynaktaki değer önerilir.';
  return { source, column, status: 'farkli', message };
}

/** Programs group the digits of official numbers in their own ways; "-" or "." fills a field that may not stay empty. */
function normalised(key: CompanySourceField, raw: string): string {
  if (!/[\p{L}\p{N}]/u.test(raw)) return '';
  return key === 'taxNo' || key === 'mersisNo' ? raw.replace(/[\s.-]/g, '') : raw;
}
