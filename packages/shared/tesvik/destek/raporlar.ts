// The reports that gather, for one company or several, what the incentive modules have saved.

import { ARGE_IND_REPORT_CODE } from '../arge/records.ts';
import { TUBITAK_KOSGEB_REPORT_CODE } from '../dosya/report-code.ts';
import { GIRIS_REPORT_CODE } from '../girisim/targets.ts';
import { IHRAC_REPORT_CODE } from '../ihracat/values.ts';
import { ISTISNA_REPORT_CODE } from '../istisna/catalogue.ts';
import { ARGE_REPORT_CODE } from '../personel/records.ts';
import { TEKNOKENT_RAPOR_REPORT_CODE } from '../teknokent/records.ts';
import { TESVIK_ASSESSMENTS_REPORT_CODE, TESVIK_LIFECYCLE_REPORT_CODE } from '../veri/report-code.ts';
import { DESTEK_REPORT_CODE } from './report-code.ts';

/** Sections that no other report has. */
export const DESTEK_RAPOR_EKLERI = [
  'ymm-kalemleri',
  'cagrilar',
  'personel-zaman',
  'ucret-tesvikleri',
  'bordro-hesaplari',
  'sgk-tesvikleri',
  'yasal-degerler',
  'kaynak-izi',
] as const;
/**
 * Derived from the list above, so an entry added there is at once allowed in `ekler`, and a
 * misspelled one fails to compile.
 */
export type DestekRaporEki = (typeof DESTEK_RAPOR_EKLERI)[number];

/**
 * One report to draw from and the part of it that is wanted. The helpers below build these, so
 * that a definition mostly names section titles.
 */
export interface DestekRaporKaynagi {
  /**
   * Taken from the constant that the source report itself exports, which keeps the two from
   * drifting apart.
   */
  code: string;
  /** Stands for the source while its report isn't there. */
  ad: string;
  /** Of the sections to take; "…" stands for any ending. Without any, every table. */
  basliklar: readonly string[];
}

/**
 * One gathered report, described as data: its content comes from `kaynaklar`, from `ekler` or from
 * both.
 */
export interface DestekRaporTanimi {
  /**
   * Both the lookup key in `destekRaporTanimi` and the ending of the code from `destekRaporCode`;
   * renaming one changes that code too.
   */
  kind: string;
  title: string;
  description: string;
  /** What the report doesn't do. */
  sinir: string;
  /**
   * May be empty: "bordro" and "cagrilar" take nothing from other reports and consist of their
   * `ekler` alone.
   */
  kaynaklar: readonly DestekRaporKaynagi[];
  /**
   * Empty where the sources already give everything, as in "projeler".
   */
  ekler: readonly DestekRaporEki[];
  /** The beginnings of the codes of the legal parameters on which its sources rest. */
  parametreler: readonly string[];
}

/**
 * "uygunluk" takes both sections. "yonetici-ozet" spreads this object and replaces `basliklar`
 * with the first title alone, so a title added here reaches "uygunluk" but not the summary.
 */
const assessments: DestekRaporKaynagi = {
  code: TESVIK_ASSESSMENTS_REPORT_CODE,
  ad: 'Teşvik değerlendirmeleri',
  basliklar: ['Kayıtlı değerlendirmeler', 'Programlara göre sonuç'],
};
/**
 * Each call builds a new source from its titles: `supports('Destekler', 'Çakışma kontrolü')` asks
 * for those two sections. A call without titles would leave `basliklar` empty, which means every
 * table and not none.
 */
const supports = (...basliklar: string[]): DestekRaporKaynagi => ({
  code: DESTEK_REPORT_CODE,
  ad: 'Destek projeleri ve destekler',
  basliklar,
});
/**
 * The three reports that use it all ask for the base and the periods first, then add what they
 * need: "denetim-ymm" the calculation steps, "arge-indirimi" the indicators, centres and projects.
 */
const research = (...basliklar: string[]): DestekRaporKaynagi => ({
  code: ARGE_IND_REPORT_CODE,
  ad: 'Ar-Ge ve tasarım indirimi',
  basliklar,
});
/**
 * Called with the shared `EXEMPTION_RESULTS` each time; "istisnalar" adds two more titles, so it
 * asks for five sections where the others ask for three.
 */
const exemptions = (...basliklar: string[]): DestekRaporKaynagi => ({
  code: ISTISNA_REPORT_CODE,
  ad: 'KDV, damga ve gümrük istisnaları',
  basliklar,
});
/**
 * The empty list is the agreed sign for every table, so these sources need no change here when
 * their report gains or renames a section.
 */
const every = (code: string, ad: string): DestekRaporKaynagi => ({ code, ad, basliklar: [] });
/**
 * Used in the summary alone, for the supports of the certificates, which stand in a table apart
 * from "Destek toplamları" and aren't part of that total.
 */
const certificates = (...basliklar: string[]): DestekRaporKaynagi => ({
  code: TESVIK_LIFECYCLE_REPORT_CODE,
  ad: 'Yatırım teşvik belgeleri',
  basliklar,
});
const staff = every(ARGE_REPORT_CODE, 'Ar-Ge personeli');
/**
 * The same object stands in three definitions, "yonetici-ozet", "arge-indirimi" and "denetim-ymm".
 * To narrow it for one of them, spread it into a copy as is done with `assessments`; changing it
 * here changes all three.
 */
const technopark = every(TEKNOKENT_RAPOR_REPORT_CODE, 'Teknokent');
const supportFiles = every(TUBITAK_KOSGEB_REPORT_CODE, 'TÜBİTAK ve KOSGEB dosyaları');
const ventures = every(GIRIS_REPORT_CODE, 'Girişim sermayesi');
/**
 * No definition is devoted to this source; it is reached through the summary and "denetim-ymm".
 */
const exports = every(IHRAC_REPORT_CODE, 'Hizmet ihracatı ve fikrî haklar');

/**
 * The trailing "…" is part of the notation, not of the title: whatever follows the words before it
 * is accepted. Without it only a section with exactly this title would be meant.
 */
const DEDUCTION_BASE = 'İndirime esas harcama…';
/**
 * Two titles, spread after the base: `research(DEDUCTION_BASE, ...DEDUCTION_PERIODS, 'Merkezler')`
 * asks for four entries, three of them with an open ending.
 */
const DEDUCTION_PERIODS = ['Yıllık dönem…', 'Geçici vergi dönem…'];
/**
 * Full titles without "…", so they must agree letter for letter with the headings of the exemption
 * report.
 */
const EXEMPTION_RESULTS = [
  'KDV istisnası sonuçları',
  'Damga vergisi ve harç değerlendirmeleri',
  'Gümrük muafiyeti dosyaları',
];

/**
 * Each `kind` must stay unique, since the lookup returns the first match and would hide a second.
 * A kind may share its spelling with an extra section, as "cagrilar" and "personel-zaman" do; the
 * two lists are separate. In `parametreler` a short beginning covers the longer ones: "ARGE_"
 * includes all that starts with "ARGE_STOPAJ", while "bordro" names three narrower beginnings to
 * leave out the other "ARGE_" codes. An empty list names no legal parameters.
 */
export const DESTEK_RAPOR_TANIMLARI: readonly DestekRaporTanimi[] = [
  {
    kind: 'yonetici-ozet',
    title: 'Yönetici özeti',
    description: 'Bütün teşvik modüllerinin ana sonuçlarını tek belgede toplar.',
    sinir:
      'Ayrıntı ve dayanak vermez; bunlar konuların kendi raporlarındadır. "Toplam fayda" destek kayıtlarının toplamıdır; teşvik belgelerinin destekleri ayrı tablodadır.',
    kaynaklar: [
      supports('Destek toplamları', 'Çakışma kontrolü'),
      certificates('Teşvik belgelerinin destekleri'),
      { ...assessments, basliklar: ['Kayıtlı değerlendirmeler'] },
      research(DEDUCTION_BASE, ...DEDUCTION_PERIODS),
      exemptions(...EXEMPTION_RESULTS),
      technopark,
      supportFiles,
      exports,
      ventures,
    ],
    ekler: [],
    parametreler: ['TESVIK_', 'ARGE_', 'TGB_', 'GIRISIM_'],
  },
  {
    kind: 'uygunluk',
    title: 'Teşvik uygunluğu',
    description: 'Başvuru öncesi kaydedilen yatırım değerlendirmelerini programlara göre verir.',
    sinir: 'Ön değerlendirmedir; teşvik belgesi ya da başvuru yerine geçmez.',
    kaynaklar: [assessments],
    ekler: [],
    parametreler: ['TESVIK_'],
  },
  {
    kind: 'projeler',
    title: 'Projeler ve destekler',
    description: 'Destek projelerini, desteklerin toplamlarını, tahsisleri ve çakışma kontrolünü verir.',
    sinir: 'Tutarı bilinmeyen desteği toplama katmaz; kurum kararının yerine geçmez.',
    kaynaklar: [supports('Destek toplamları', 'Destek projeleri', 'Destekler', 'Çakışma kontrolü')],
    ekler: [],
    parametreler: [],
  },
  {
    kind: 'personel-zaman',
    title: 'Personel ve zaman',
    description: 'Ar-Ge personelini ve bir ayda projelerde çalışılan süreleri personel koduyla verir.',
    sinir: 'Ad ve kimlik bilgisi içermez; puantaj yerine geçmez.',
    kaynaklar: [staff],
    ekler: ['personel-zaman'],
    parametreler: ['ARGE_'],
  },
  {
    kind: 'bordro',
    title: 'Bordro ve SGK teşvikleri',
    description:
      'Ar-Ge ücret teşviklerini, kaydedilmiş bordro hesaplarını ve aylara göre kullanılan SGK teşviklerini verir.',
    sinir: 'Bordroyu yeniden hesaplamaz; muhtasar ve prim hizmet beyannamesi yerine geçmez.',
    kaynaklar: [],
    ekler: ['ucret-tesvikleri', 'bordro-hesaplari', 'sgk-tesvikleri'],
    parametreler: ['ARGE_STOPAJ', 'ARGE_SGK', 'ARGE_UCRET'],
  },
  {
    kind: 'arge-indirimi',
    title: 'Ar-Ge indirimi ve teknokent',
    description: 'İndirime esas harcamayı, dönemlerin indirim hakkını ve teknokent istisnasını verir.',
    sinir: 'Sınıflandırılmamış gideri tabana katmaz; beyanname yerine geçmez.',
    kaynaklar: [
      research(DEDUCTION_BASE, ...DEDUCTION_PERIODS, 'Göstergeler…', 'Merkezler', 'Projeler'),
      technopark,
    ],
    ekler: [],
    parametreler: ['ARGE_', 'TASARIM_', 'TGB_'],
  },
  {
    kind: 'istisnalar',
    title: 'KDV, damga ve gümrük istisnaları',
    description: 'Kaydedilmiş istisna sonuçlarını ve istisnayla alınan makineleri verir.',
    sinir: 'İstisna belgesi, tahakkuk ya da iade kaydı oluşturmaz.',
    kaynaklar: [
      exemptions(...EXEMPTION_RESULTS, 'İstisnayla alınan makineler', 'İthalat vergileri ve muafiyet'),
    ],
    ekler: [],
    parametreler: [],
  },
  {
    kind: 'tubitak-kosgeb',
    title: 'TÜBİTAK ve KOSGEB dosyaları',
    description: 'Destek dosyalarının aşamasını, taleplerini ve ödemelerini verir.',
    sinir: 'Kuruma gönderilmez; kesinleşen tutar kurumun karar yazısındadır.',
    kaynaklar: [supportFiles],
    ekler: [],
    parametreler: [],
  },
  {
    kind: 'girisim-sermayesi',
    title: 'Girişim sermayesi',
    description: 'Girişim yatırımlarını, fon yükümlülüklerini ve yatırımcı indirimini verir.',
    sinir: 'Değerleme ya da yatırım tavsiyesi değildir.',
    kaynaklar: [ventures],
    ekler: [],
    parametreler: ['GIRISIM_'],
  },
  {
    kind: 'cagrilar',
    title: 'Çağrılar',
    description: 'Katalogdaki destek çağrılarını tarihleriyle ve başvuruya açık olup olmadıklarıyla verir.',
    sinir: 'Katalogda olmak açık çağrı demek değildir; resmî duyuruyu kontrol edin.',
    kaynaklar: [],
    ekler: ['cagrilar'],
    parametreler: [],
  },
  {
    kind: 'denetim-ymm',
    title: 'Denetim ve YMM dosyası',
    description:
      'İndirim ve istisna sonuçlarını, YMM dosyalarının kalemlerini, yasal değerleri ve her bölümün hangi rapordan geldiğini verir.',
    sinir: 'Tasdik raporu yerine geçmez; YMM kendi incelemesini yapar.',
    kaynaklar: [
      supports('Destekler', 'Çakışma kontrolü'),
      research(DEDUCTION_BASE, ...DEDUCTION_PERIODS, 'Hesap adımları…'),
      exemptions(...EXEMPTION_RESULTS),
      technopark,
      exports,
      ventures,
    ],
    ekler: ['ymm-kalemleri', 'yasal-degerler', 'kaynak-izi'],
    parametreler: ['TESVIK_', 'ARGE_', 'TASARIM_', 'TGB_', 'GIRISIM_'],
  },
];

/**
 * "bordro" becomes "destek-rapor.bordro". The kind isn't checked against the definitions, so an
 * unknown one also yields a code.
 */
export const destekRaporCode = (kind: string): string => `destek-rapor.${kind}`;

/**
 * Expects the bare kind: "bordro" is found, "destek-rapor.bordro" is not. Callers must handle
 * undefined for an unknown kind.
 */
export const destekRaporTanimi = (kind: string): DestekRaporTanimi | undefined =>
  DESTEK_RAPOR_TANIMLARI.find((definition) => definition.kind === kind);

/** What the screen of all reports offers in its header. */
export const DESTEK_RAPOR_ANLIK_KODU = destekRaporCode('yonetici-ozet');

/** Snapshots are found by it: it never changes. */
export const DESTEK_RAPOR_ANLIK_TABLOSU = 'destek_raporlari';
export const DESTEK_RAPOR_HESAP_SURUMU = 'destek-rapor-1';
