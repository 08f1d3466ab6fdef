import type { FormalRowDto, FormalTableDto } from '#shared/contracts/analiz/analiz-resmi.ts';

const isEmpty = (row: FormalRowDto | undefined) => !row?.current || row.current.value === null;

/** Receipts and payments need the movements of the accounts, which no trial balance has. */
const isMsugtCashflowEmpty = ({ rows }: FormalTableDto) =>
  rows.filter(({ key }) => key !== 'A' && key !== 'D' && key !== 'E').every(isEmpty);

/** What of the published cash flow table could be filled, and where an approximation stands. */
export function msugtCashflowNote(table: FormalTableDto): string | null {
  const opening = table.rows.find(({ key }) => key === 'A');
  const closing = table.rows.find(({ key }) => key === 'D');
  const sentences: string[] = [];
  if (isMsugtCashflowEmpty(table))
    sentences.push(
      'Dönem içi nakit giriş ve çıkış satırları kasa ve banka hareketlerinin kaynağına göre ayrılmış brüt tutarlardır; mizan bakiyelerinden okunamadığı için "Bilgi bekleniyor" yazıldı.',
    );
  // A balance sheet without any cash has no amount there, which isn't the same as no balance sheet.
  if (opening?.current?.value === null)
    sentences.push('Önceki dönem bilançosu olmadığı için dönem başı nakit mevcudu bilinmiyor.');
  if (!isEmpty(closing))
    sentences.push(
      isEmpty(opening)
        ? 'Dönem sonu nakit mevcudu bilançodaki hazır değerlerden yerleştirildi.'
        : 'Dönem başı ve dönem sonu nakit mevcudu bilançolardaki hazır değerlerden yerleştirildi.',
    );
  if (!sentences.length) return table.available ? null : table.reason;
  return [...sentences, 'Yaklaşık akış için "Dolaylı yöntem" görünümünü kullanın.'].join(' ');
}
