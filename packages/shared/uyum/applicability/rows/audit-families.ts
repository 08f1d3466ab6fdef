/*
 * Turns a list of audit families into rows of the applicability table. Each entry gives one status
 * and one reason for books without a trial balance; familyCells spreads them over the three other
 * kinds of books and lets balance-sheet books always apply in full. The code made from the family
 * name links both sides: rows are stored under it here, and auditScenarioApplicability finds them
 * by it.
 */
import {
  type AlternativeScreen,
  type ApplicabilityCell,
  type ApplicabilityCells,
  cell,
  ISLETME,
  row,
  SERBEST,
} from '../row.ts';
import type { ApplicabilityStatus } from '../status.ts';

/**
 * The order counts, since the entries are read by position below. Status and reason do not concern
 * balance-sheet books, which get a fixed cell.
 */
type AuditFamily = readonly [family: string, label: string, status: ApplicabilityStatus, reason: string];

/** The families of audit scenarios, and what is left of them without a trial balance. */
export const AUDIT_FAMILY_ROWS: readonly AuditFamily[] = [
  [
    'sektor_sapma',
    'Sektör ortalamasından sapma',
    'kismen',
    'Mizan ve gelir tablosu oranlarına dayanan senaryolar uygulanmaz; hasılat ve elle girilen veriye dayanan senaryolar çalışır.',
  ],
  [
    'gider_fazlalik',
    'Gider fazlalığı analizleri',
    'kismen',
    'Mizan hesaplarına dayanan gider senaryoları uygulanmaz; SGK ve hizmet alımı gibi elle girilen veriye dayanan senaryolar çalışır.',
  ],
  [
    'satis_kaynakli',
    'Satış kaynaklı analizler',
    'kismen',
    'POS ve hasılat karşılaştırması çalışır; mizan hareket toplamlarına dayanan senaryolar uygulanmaz.',
  ],
  [
    'ortulu_kazanc',
    'Örtülü kazanç',
    'kismen',
    'İlişkili kişi işlemleri çalışır; ortaklar hesabına dayanan senaryolar uygulanmaz.',
  ],
  [
    'ortulu_sermaye',
    'Örtülü sermaye',
    'uygulanmaz',
    'Örtülü sermaye özkaynağa dayanır; bu defter türünde özkaynak tutulmaz.',
  ],
  [
    'hatali_beyan',
    'Yanıltıcı ve hatalı beyan analizleri',
    'kismen',
    'Beyan uyumu ve KDV verisine dayanan senaryolar çalışır; kurumlar vergisi beyannamesi ve mizana dayananlar uygulanmaz.',
  ],
  [
    'hatali_bildirim',
    'Yanıltıcı ve hatalı bildirim analizleri',
    'uygulanir',
    'e-Belge bildirimleri ve Eylül 2024 öncesi dönemlerin Ba-Bs bildirimleri defter türünden bağımsızdır.',
  ],
  [
    'karsilastirmali_beyan',
    'Karşılaştırmalı beyan ve bildirim analizi',
    'kismen',
    'Beyan ve bildirim karşılaştırmaları çalışır; mizan toplamlarıyla karşılaştırma uygulanmaz.',
  ],
  [
    'hatali_degerleme',
    'Yanıltıcı ve hatalı değerleme',
    'kismen',
    'Envanter ve stok değerlemesine dayanan senaryolar elle girilen veriyle çalışır; reeskont ve bilanço değerlemesine dayananlar uygulanmaz.',
  ],
  [
    'davranis',
    'Davranış takibi',
    'uygulanir',
    'Beyan zamanlaması ve davranış sinyalleri defter türünden bağımsızdır.',
  ],
  [
    'hesap_analizi',
    'Muhasebe hesap analizleri',
    'uygulanmaz',
    'Hesap analizleri (ters bakiye, hareket toplamları) çift taraflı kayıtlı mizanda yapılır; bu defter türünde mizan yoktur.',
  ],
  [
    'kurgan',
    'KURGAN: alış-satış ve tedarikçi riski',
    'uygulanir',
    'Tedarikçi ve alış-satış soruları defter türünden bağımsızdır.',
  ],
  [
    'transfer_fiyat',
    'Transfer fiyatlandırması (VDK-MİHENK)',
    'kismen',
    'İlişkili kişi işlemleri elle girilen veriyle çalışır; mizan oranlarına dayanan senaryolar uygulanmaz.',
  ],
  ['kdv', 'KDV düzeni', 'uygulanir', 'KDV beyan verisi defter türünden bağımsızdır.'],
  ['iade', 'KDV iadesi riski', 'uygulanir', 'KDV iade verisi defter türünden bağımsızdır.'],
  [
    'kasif_davranis',
    'KAŞİF davranış sinyalleri',
    'uygulanir',
    'Davranış sinyalleri defter türünden bağımsızdır.',
  ],
  ['izaha_davet', 'İzaha davet konuları', 'uygulanir', 'İzaha davet konuları defter türünden bağımsızdır.'],
  [
    'uyum_puani',
    'Vergiye uyumlu mükellef şartları',
    'uygulanir',
    'Uyum şartları defter türünden bağımsızdır.',
  ],
];

/** Whether VAT is charged under the simple method depends on the taxpayer. */
const BASIT_KDV_FAMILIES: ReadonlySet<string> = new Set(['kdv', 'iade']);

/**
 * Storing and looking up must both go through this function: "kdv" becomes "DR_kdv". If one side
 * built the code differently, the lookup would find no row and the scenario would count as
 * unrestricted.
 */
export const auditFamilyApplicabilityCode = (family: string): string => `DR_${family}`;

/**
 * Only a family that is ruled out loses its screen. One that applies in full keeps it, so "kdv"
 * for "isletme" is "uygulanir" and still points to the summary screen.
 */
const withAlternative = (
  status: ApplicabilityStatus,
  reason: string,
  screen: AlternativeScreen,
): ApplicabilityCell => cell(status, reason, status === 'uygulanmaz' ? undefined : screen);

/**
 * The empty place in the pattern skips the label, which only the row needs. For "sektor_sapma" the
 * result is "uygulanir" for "bilanco" and "kismen" for the other three, each with its own screen.
 */
function familyCells([family, , status, reason]: AuditFamily): ApplicabilityCells {
  // Decides whether the reason for "serbest_meslek" gets a further sentence on what matters there;
  // a family that applies in full keeps its reason unchanged. For "basit_usul" the set of VAT
  // families is asked before the status, so "iade" becomes "kismen" although its entry says
  // "uygulanir".
  const applies = status === 'uygulanir';
  return {
    bilanco: cell('uygulanir', 'Senaryo ailesi bilanço esasında tüm veri türleriyle çalışır.'),
    isletme: withAlternative(status, reason, ISLETME),
    serbest_meslek: withAlternative(
      status,
      applies ? reason : `${reason} Serbest meslekte e-SMM, POS–hasılat ve stopaj tutarlılığı ön plandadır.`,
      SERBEST,
    ),
    basit_usul: BASIT_KDV_FAMILIES.has(family)
      ? cell(
          'kismen',
          'Basit usulde KDV uygulaması mükellefin durumuna göre değişir; senaryolar yalnız KDV verisi girilmişse çalışır.',
          ISLETME,
        )
      : withAlternative(status, reason, ISLETME),
  };
}

/**
 * The family name gives the code and the second element the label; the text for the basis starts
 * with a space because row appends it directly to the shared note.
 */
export const DENETIM_ROWS = AUDIT_FAMILY_ROWS.map((entry) =>
  row(
    auditFamilyApplicabilityCode(entry[0]),
    entry[1],
    { area: 'denetim', routes: ['/uyum/denetim-riski'] },
    ' ("senaryolar requires listesine göre"); denetim/definitions AUDIT_SCENARIOS',
    familyCells(entry),
  ),
);
