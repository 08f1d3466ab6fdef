// What each stamp-duty exemption asks for, and the tariff line under which each document is taxed.
import { type DamgaKagidi, damgaKagidiOf } from '../../../vergi/damga/papers.ts';
import { DAMGA_DOC_KINDS, type DamgaDocKind, type DamgaExemptionBasis } from '../../veri/stamp-duty-kinds.ts';
import type { LimitedLaw } from '../term.ts';

/**
 * One exemption basis as plain data. `judge` in evaluate.ts reads the documents, the law and the
 * conditions to reach its verdict; the texts go into the result. A new basis thus needs an entry
 * here and no branch there, unless it has a rule of its own as 'yok' and 'diger' have.
 */
export interface DamgaBasisDef {
  label: string;
  /**
   * Goes into the result as the wording of the basis, except under 'diger', where the user's own
   * note takes its place once it is written.
   */
  text: string;
  /** The documents that the basis covers. */
  docs: readonly DamgaDocKind[];
  /**
   * Whether the basis also frees the transaction from the fee (harç). It only chooses the note
   * beside the fee; the fee's amount is reported as it was entered.
   */
  coversFee: boolean;
  /** The law or article that ends on a known day. */
  law?: LimitedLaw;
  /**
   * The key is what the user's answers are looked up by, and an answer that is not found counts as
   * 'bilinmiyor'. Renaming a key therefore reopens a condition that was answered under the old
   * one. Keys need to be unique only within a basis: 'proje' and 'arastirma' stand under two of
   * them.
   */
  conditions: readonly { key: string; label: string }[];
}

/**
 * Shared by the import exemptions of both laws, so a change here reaches '4691_ek2' and '5746_3_8'
 * together.
 */
const IMPORT_DOCS: readonly DamgaDocKind[] = ['hizmet_tedarik_sozlesmesi', 'ithalat_beyannamesi'];

/**
 * The record must hold every basis of the type. Where `docs` is the whole list or a filter of it,
 * a new document kind is covered at once without an edit here, so check those entries when adding
 * one; the lists written out by hand stay as they are. An entry without `law` is never tested for
 * an end date.
 */
export const DAMGA_BASIS_DEFS: Readonly<Record<DamgaExemptionBasis, DamgaBasisDef>> = {
  yok: {
    label: 'İstisna istenmiyor',
    text: 'Damga vergisi tam hesaplanır.',
    docs: DAMGA_DOC_KINDS,
    coversFee: false,
    conditions: [],
  },
  '4691_md8': {
    label: '4691 sayılı Kanun md. 8 — yönetici şirket',
    text: 'Teknoloji geliştirme bölgesini yöneten şirketin bu Kanunun uygulanmasıyla ilgili kâğıtları damga vergisinden, işlemleri harçtan müstesnadır.',
    docs: DAMGA_DOC_KINDS.filter((kind) => kind !== 'ucret_kagidi'),
    coversFee: true,
    conditions: [
      { key: 'yonetici_sirket', label: 'Kâğıdı düzenleyen, bölgenin yönetici şirketidir' },
      { key: 'uygulama', label: 'Kâğıt, 4691 sayılı Kanunun uygulanmasıyla ilgilidir' },
    ],
  },
  '4691_gecici2': {
    label: '4691 sayılı Kanun geçici md. 2 — bölgede çalışanların ücreti',
    text: 'Bölgede çalışan Ar-Ge, tasarım ve destek personelinin bu görevleriyle ilgili ücret kâğıtları damga vergisinden müstesnadır; ücretin sınırı aşan kısmı vergilenir.',
    docs: ['ucret_kagidi'],
    coversFee: false,
    law: '4691_gecici2',
    conditions: [
      { key: 'personel', label: 'Çalışan, bölgedeki Ar-Ge, tasarım ya da destek personelidir' },
      { key: 'gorev', label: 'Tutar, yalnız bu görevin ücretidir' },
    ],
  },
  '4691_ek2': {
    label: '4691 sayılı Kanun ek md. 2 — bölgedeki projeler için ithalat',
    text: 'Bölgede yürütülen yazılım, Ar-Ge, yenilik ve tasarım projelerinin araştırmalarında kullanılmak üzere ithal edilen eşya için düzenlenen kâğıtlar damga vergisinden, yapılan işlemler harçtan müstesnadır.',
    docs: IMPORT_DOCS,
    coversFee: true,
    conditions: [
      { key: 'proje', label: 'Eşya, bölgede yürütülen bir proje içindir' },
      { key: 'arastirma', label: 'Eşya, projeyle ilgili araştırmada kullanılacak' },
    ],
  },
  '5746_3_4': {
    label: '5746 sayılı Kanun md. 3/4 — Ar-Ge ve tasarım kâğıtları',
    text: 'Kanun kapsamındaki Ar-Ge, yenilik ve tasarım faaliyetleriyle ilgili olarak düzenlenen kâğıtlardan damga vergisi alınmaz; ücretin sınırı aşan kısmı vergilenir.',
    docs: DAMGA_DOC_KINDS.filter((kind) => kind !== 'ithalat_beyannamesi'),
    coversFee: false,
    law: '5746',
    conditions: [
      {
        key: 'kapsam',
        label: 'Faaliyet 5746 sayılı Kanun kapsamındadır (merkez, desteklenen proje ya da teknogirişim)',
      },
      { key: 'ilgi', label: 'Kâğıt doğrudan bu faaliyetle ilgilidir' },
    ],
  },
  '5746_3_8': {
    label: '5746 sayılı Kanun md. 3/8 — projeler için ithalat',
    text: 'Kanun kapsamındaki Ar-Ge, yenilik ve tasarım projelerinin araştırmalarında kullanılmak üzere ithal edilen eşya için düzenlenen kâğıtlar damga vergisinden, yapılan işlemler harçtan müstesnadır.',
    docs: IMPORT_DOCS,
    coversFee: true,
    law: '5746',
    conditions: [
      { key: 'proje', label: 'Eşya, 5746 kapsamındaki bir proje içindir' },
      { key: 'arastirma', label: 'Eşya, projeyle ilgili araştırmada kullanılacak' },
    ],
  },
  '5746_3_9': {
    label: '5746 sayılı Kanun md. 3/9 — siparişle yaptırılan Ar-Ge ve tasarım',
    text: 'Ar-Ge ya da tasarım merkezine sipariş verilmesine ilişkin kâğıtlarda damga vergisi istisnasından sipariş veren de yararlanır.',
    docs: ['siparis_sozlesmesi', 'arge_tasarim_sozlesmesi'],
    coversFee: false,
    law: '5746',
    conditions: [
      { key: 'merkez', label: 'Siparişi yapan, 5746 kapsamındaki bir Ar-Ge ya da tasarım merkezidir' },
      { key: 'siparis', label: 'Kâğıt, bu siparişin verilmesine ilişkindir' },
    ],
  },
  diger: {
    label: 'Başka bir dayanak',
    text: 'Başka bir kanundaki istisnayı maddesiyle yazın.',
    docs: DAMGA_DOC_KINDS,
    coversFee: false,
    conditions: [{ key: 'metin', label: 'Yazılan hüküm bu kâğıdı damga vergisinden istisna ediyor' }],
  },
};

/**
 * Ties a document to a line of the tariff. The `paper` code leads both to the parameter that holds
 * the rate and to the paper's entry, whose `tur` decides between a fixed and a proportional duty;
 * the note is only shown.
 */
interface TaxedAs {
  paper: DamgaKagidi['kod'];
  note: string;
}

/**
 * One object for the four contract-like documents below: changing it changes the tariff line and
 * the note of them all. At the rate seeded for 2026, 100.000 TL on such a paper gives 948 TL.
 */
const CONTRACT: TaxedAs = {
  paper: 'MUKAVELE',
  note: 'Belli parayı içeren sözleşme ve taahhüt, yazılı en yüksek bedel üzerinden vergilenir.',
};

/**
 * Changing a paper code here can also change the method of calculation, since isMaktu looks at the
 * kind of the paper and not of the document. The import declaration is the one that the tests
 * expect to be charged by the copy.
 */
export const DAMGA_PAPER_OF: Readonly<Record<DamgaDocKind, TaxedAs>> = {
  ucret_kagidi: {
    paper: 'UCRET',
    note: 'Bir çalışanın aylık brüt ücretini yazın; asgari ücrete isabet eden kısım herkes için istisnadır.',
  },
  arge_tasarim_sozlesmesi: CONTRACT,
  hizmet_tedarik_sozlesmesi: CONTRACT,
  proje_destek_belgesi: CONTRACT,
  siparis_sozlesmesi: CONTRACT,
  ithalat_beyannamesi: {
    paper: 'GUMRUK_BEYANNAME',
    note: 'Maktu vergi bedele bağlı değildir; her nüsha için ayrı alınır.',
  },
};

/** Whether the document's duty is a fixed amount, whatever stands on it. */
export const isMaktu = (docKind: DamgaDocKind): boolean =>
  damgaKagidiOf(DAMGA_PAPER_OF[docKind].paper)?.tur === 'maktu';
