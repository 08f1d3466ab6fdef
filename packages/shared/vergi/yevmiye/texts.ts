/*
 * Holds the fixed Turkish wording of the journal and the small functions that put an entry's own
 * data into words. The functions only format: they expect an entry whose variant has already been
 * selected, and they neither check it nor change it. The report sections use them for headings,
 * account names and notes.
 */
import { formatDateTR } from '../../text/dates.ts';
import type { JournalEntryProposal, JournalProposalLine } from './proposal.ts';

export const JOURNAL_SECTION_TITLE = 'Önerilen muhasebe kaydı';

/**
 * Printed once before the entries, and only when there is at least one.
 */
export const JOURNAL_INTRODUCTION =
  'Aşağıdaki maddeler hesap sonucundan türetilen yevmiye kaydı önerileridir; program deftere kayıt yapmaz.';

/**
 * Closes the printed journal as an information message, after the last entry.
 */
export const JOURNAL_DISCLAIMER =
  'Kaydın doğruluğundan kullanıcı sorumludur. Maddeler Tekdüzen Hesap Planı’nın ana hesaplarıyla önerilir; deftere geçirmeden önce kendi hesap planınız ve belgelerinizle karşılaştırın.';

/** The law and the accounts on which each family of entries rests. */
export const JOURNAL_BASIS = {
  geciciVergi: 'GVK mükerrer md. 120, KVK md. 32/2; MSUGT: 193 ve 360 hesapları.',
  kurumlar: 'KVK md. 32 ve 34; MSUGT: 691, 370, 371 ve 193 hesapları.',
  gelir: 'GVK md. 103 ve mükerrer md. 121; MSUGT: 691, 370, 371 ve 193 hesapları.',
  kdv: 'KDVK md. 9, 29 ve 41; MSUGT: 391, 191, 190 ve 360 hesapları.',
  damga: '488 sayılı Damga Vergisi Kanunu md. 1 ve 14; MSUGT: 7 sınıfı gider hesapları ve 360 hesabı.',
  mtv: '197 sayılı Motorlu Taşıtlar Vergisi Kanunu md. 5, 6 ve 14; MSUGT: gider hesapları, 689 ve 360 hesapları.',
  yenidenDegerleme: 'VUK mükerrer md. 298/Ç ve geçici md. 32; MSUGT: 25 grubu, 257 ve 522 hesapları.',
  finansman: 'KVK md. 11/1-i, GVK md. 41/1-9; MSUGT: 780 ve 689 hesapları, nazım hesaplar.',
  tesvik: 'KVK md. 32/A; MSUGT: 691 ve 370 hesapları, nazım hesaplar.',
  makbuz: 'GVK md. 94/2, KDVK md. 9 ve 29; MSUGT: gider hesapları, 191 ve 360 hesapları.',
  adat: 'KVK md. 13, KDVK md. 1; MSUGT: 131, 331, 642, 780, 391 ve 191 hesapları.',
  binekOto: 'GVK md. 40/1, 5 ve 7; VUK md. 320 ve 328; MSUGT: 254, 257, 689 ve gider hesapları.',
  bordro:
    'GVK md. 61 ve 94, 5510 sayılı Kanun md. 80 ve 81; MSUGT: gider hesapları, 335, 360 ve 361 hesapları.',
  sgkTesvik: '5510 sayılı Kanun md. 81; MSUGT: 361 ve 602 hesapları.',
  kidemIhbar:
    '1475 sayılı Kanun md. 14, 4857 sayılı Kanun md. 17, GVK md. 25/7; MSUGT: 335, 360, 372 ve 472 hesapları.',
  iscilik: '4857 sayılı İş Kanunu md. 41, 46, 47 ve 59; MSUGT: gider hesapları ve 335 hesabı.',
  taksit: 'KDVK md. 24; MSUGT: 120, 320, 600, 642 ve 780 hesapları.',
  kredi: 'Kredi sözleşmesi ve ödeme planı; MSUGT: 102, 300, 303, 400 ve 780 hesapları.',
  varlik: 'Banka dekontu; MSUGT: 102, 118, 193, 642, 645, 646, 653, 655 ve 656 hesapları.',
  erkenKapama: 'Kredi sözleşmesi ve bankanın kapama dekontu; MSUGT: 300, 400, 780 ve 102 hesapları.',
  temettu: 'TTK md. 507 ve 509, GVK md. 94/6; MSUGT: 570, 331 ve 360 hesapları.',
  tahvil: 'VUK md. 279; MSUGT: 11 grubu, 181, 642 ve 655 hesapları.',
} as const;

/** "Madde 2 · Vergi karşılığı · 31.12.2026" */
export const entryHeading = ({ title, date }: JournalEntryProposal, index: number): string =>
  [`Madde ${index + 1}`, title, ...(date ? [formatDateTR(date)] : [])].join(' · ');

/**
 * The note of a line goes in brackets behind the account name, so it needs no column of its own;
 * an empty note adds no brackets.
 */
export const lineName = ({ name, note }: JournalProposalLine): string => (note ? `${name} (${note})` : name);

/**
 * The order is fixed: description, choices made, assumptions, basis. A choice reads like "KKEG’nin
 * izlendiği yer: 689 hesabında.", and its raw value stands in if the entry's options don't contain
 * it. Tables join these texts with spaces, so each should end as a sentence; the choices get their
 * full stop here, while the others bring their own.
 */
export const entryNotes = ({
  description,
  choices = [],
  assumptions = [],
  basis,
}: JournalEntryProposal): string[] => [
  `Açıklama: ${description}`,
  ...choices.map(
    ({ label, options, value }) =>
      `${label}: ${options.find((option) => option.value === value)?.label ?? value}.`,
  ),
  ...assumptions,
  `Dayanak: ${basis}`,
];
