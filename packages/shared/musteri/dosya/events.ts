/*
 * Turns one stored version of a customer record into a line of history with a tone. The payload is
 * parsed once into a lookup by field, the table name decides which fields make up the subject, and
 * the action decides the verb. A field that is absent or isn't text reads as empty, so the line is
 * still formed without it.
 */
import { parseJson } from '../../wire/parse-json.ts';
import {
  limitName,
  MUSTERI_DECISION_LABELS,
  MUSTERI_DEPARTMENT_LABELS,
  MUSTERI_DOC_TYPE_LABELS,
  MUSTERI_ENTRY_KIND_LABELS,
} from './codes.ts';

/** The text fields of a stored version; what can't be read is empty. */
export function payloadTexts(payloadJson: string): (field: string) => string {
  // A Map finds only the payload's own fields, whereas a plain object would also answer for
  // inherited names such as "constructor".
  const fields = new Map<string, unknown>(Object.entries(parseJson(payloadJson) ?? {}));
  return (field) => {
    const value = fields.get(field);
    return typeof value === 'string' ? value : '';
  };
}

function subjectOf(table: string, text: (field: string) => string): string {
  switch (table) {
    case 'customers':
      return 'Müşteri dosyası';
    case 'customer_entries':
      return `${MUSTERI_ENTRY_KIND_LABELS[text('kind')] ?? 'Not'} · ${text('title')}`;
    case 'customer_opinions':
      return `${MUSTERI_DEPARTMENT_LABELS[text('department')] ?? 'Departman'} görüşü (${MUSTERI_DECISION_LABELS[text('decision')] ?? text('decision')})`;
    case 'customer_limits':
      return limitName({ limitKind: text('limitKind'), label: text('label') });
    case 'customer_financials':
      return `Mali özet · ${text('periodLabel')}`;
    case 'customer_documents':
      return `Belge · ${text('title')} (${MUSTERI_DOC_TYPE_LABELS[text('docType')] ?? ''})`;
    case 'customer_ledger_links':
      return `Cari bağlantısı · ${text('counterpartyCode')}`;
    // A table without wording of its own shows under its raw name.
    default:
      return table;
  }
}

const STATUS_PHRASES: Readonly<Record<string, string>> = {
  aktif: 'yeniden etkinleştirildi',
  arsiv: 'arşive alındı',
  kapali: 'kapatıldı',
};

/** One version of a record of a customer's file, as its history tells it. */
export function describeEvent({
  tableName,
  action,
  payloadJson,
}: {
  tableName: string;
  action: string;
  payloadJson: string;
}): { event: string; tone: 'success' | 'warning' | 'normal' } {
  const text = payloadTexts(payloadJson);
  const subject = subjectOf(tableName, text);
  if (action === 'create') return { event: `${subject} eklendi`, tone: 'success' };
  // Whatever is neither a creation nor a status change reads as an update.
  if (action !== 'status') return { event: `${subject} güncellendi`, tone: 'normal' };
  const status = text('status');
  // A status without a phrase gets the general wording and, like aktif, the normal tone.
  return {
    event: `${subject} ${STATUS_PHRASES[status] ?? 'durumu değişti'}`,
    tone: status === 'arsiv' || status === 'kapali' ? 'warning' : 'normal',
  };
}
