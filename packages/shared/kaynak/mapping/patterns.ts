// What accounting programs usually call their tables and columns, as name keys; the likeliest first.
import { foldChars } from '../../text/folding.ts';
import type { Candidates, TableRole } from './profile.ts';

/** Without letter case, Turkish letters and anything but letters and digits. */
export const nameKey = (name: string): string => foldChars(name).replace(/[^a-z0-9]/g, '');

/**
 * Splits on single spaces, so a double space in a list would give an empty pattern, and since each
 * key starts with the empty string, that pattern would match them all.
 */
const words = (list: string) => list.split(' ');

/**
 * The order counts: patternScore adds 10 for the first entry, 9 for the second and nothing from
 * the eleventh on. Entries must already be in nameKey form, because only the names from the
 * database are folded before the comparison. A table "Cariler" scores 108 for customers: 100 for
 * the exact key and 8 for third place.
 */
export const TABLE_NAME_PATTERNS: Readonly<Record<TableRole, readonly string[]>> = {
  accounts: words(
    'hesapplani hesplan hesaplar muhhesap hesapkart chartofaccounts accounts glaccount account hesap',
  ),
  lines: words(
    'yevmiye fissatir fisdetay fishareket muhfisdetay muhhareket journallines voucherlines journalline glentries fisler journal',
  ),
  header: words('fisbaslik fisbasligi fisana fismaster muhfis journalheader voucherheader vouchers fis'),
  customers: words('carikart carihesap cariler musteriler customers musteri customer cari'),
  customerMoves: words('carihareket carihar cariekstre musterihareket customertransactions customermoves'),
  period: words('donemler malidonem donem maliyil fiscalperiods fiscalyear periods period'),
  company: words('firmalar firmabilgi sirketbilgi sirketler companies firma sirket company'),
};

/**
 * One word may serve several fields, and its place tells how well it fits. "aciklama" is the first
 * choice for description (110) but the fourth for accountName (107).
 */
const COLUMN_PATTERNS = {
  date: words('tarih fistarihi fistar islemtarihi date voucherdate transactiondate postingdate'),
  voucherNo: words('fisno fisnumarasi yevmiyeno maddeno voucherno vouchernumber journalno'),
  accountCode: words('hesapkodu hesapkod hesapno gmkod muhkod accountcode accountno kod code'),
  accountName: words('hesapadi hesapad accountname aciklama adi name tanim description'),
  level: words('seviye duzey kademe level'),
  debit: words('borc borclu borctutari borctutar borctl tlborc debit debitamount'),
  credit: words('alacak alacakli alacaktutari alacaktutar alacaktl tlalacak credit creditamount'),
  amount: words('tutar meblag tutartl tltutar amount'),
  side: words('borcalacak yon taraf debitcredit side sign'),
  description: words('aciklama izahat description explanation memo'),
  voucherType: words('fisturu fistipi fistur fistip vouchertype journaltype'),
  documentNo: words('belgeno evrakno faturano documentno docno'),
  customerCode: words('carikodu carikod musterikodu customercode kod code'),
  title: words('unvan unvani cariadi musteriadi title name adi'),
  taxNo: words('vergino vergikimlikno vkn tckn taxno taxnumber'),
  year: words('maliyil yil donem year'),
  firmCode: words('firmakodu firmano sirketkodu companycode firma'),
};
export type SuggestedField = keyof typeof COLUMN_PATTERNS;

/**
 * suggestTables adds FIELD_BONUS for each of these columns that it finds, so a table with an
 * unknown name can still be proposed. All five of lines bring 60 points.
 */
export const ROLE_FIELDS: Readonly<Record<TableRole, readonly SuggestedField[]>> = {
  accounts: ['accountCode', 'accountName'],
  lines: ['date', 'voucherNo', 'accountCode', 'debit', 'credit'],
  header: ['date', 'voucherNo', 'voucherType'],
  customers: ['customerCode', 'title', 'taxNo'],
  customerMoves: ['customerCode', 'date', 'debit', 'credit'],
  period: ['year'],
  company: ['firmCode', 'title', 'taxNo'],
};

/**
 * The profile's own names go first and push the built-in ones down: after three of them an exact
 * "tarih" earns 107 instead of 110. Names that fold to nothing, such as "--", are dropped because
 * an empty pattern matches everything.
 */
export const patternsFor = (field: SuggestedField, { columns }: Candidates = {}): string[] => [
  ...(columns?.[field] ?? []).map(nameKey).filter(Boolean),
  ...COLUMN_PATTERNS[field],
];

const NUMBER_TYPES = /decimal|numeric|money|float|real/i;
/**
 * The expressions aren't anchored, so /int/i also takes bigint and /date/i takes datetime2. Fields
 * without an entry are expected to hold text.
 */
const FITTING_TYPES: Partial<Record<SuggestedField, RegExp>> = {
  date: /date/i,
  debit: NUMBER_TYPES,
  credit: NUMBER_TYPES,
  amount: NUMBER_TYPES,
  level: /int/i,
  year: /int/i,
  voucherNo: /int|char/i,
};

/**
 * Small enough not to lift a weaker kind of match over an exact name: a prefix match reaches at
 * most 60 + 10 + 8 = 78. A type that doesn't fit costs the bonus but doesn't rule the column out.
 */
export const typeBonus = (field: SuggestedField, dataType: string): number =>
  (FITTING_TYPES[field] ?? /char|text/i).test(dataType) ? 8 : 0;
