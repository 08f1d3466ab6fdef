import type { ReportDocument } from '../document.ts';

export const KUNYE_BELIRTILMEDI = 'Belirtilmedi';
const DATA_DATE_LABEL = 'Veri tarihi';

/** Whose figures these are and of which day; stands below the scope. */
export function kunyeEntries({ kunye }: ReportDocument): ReportDocument['scope'] {
  if (!kunye) return [];
  const date = kunye.dataDate?.trim();
  return [
    { label: 'Vergi kimlik no', value: kunye.taxId?.trim() || KUNYE_BELIRTILMEDI },
    date
      ? { label: kunye.dataDateLabel ?? DATA_DATE_LABEL, value: date }
      : { label: DATA_DATE_LABEL, value: KUNYE_BELIRTILMEDI },
  ];
}
