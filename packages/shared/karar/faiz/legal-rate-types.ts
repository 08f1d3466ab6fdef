/*
 * Lists the kinds of legal rate a user can ask about, each with the ledger code its value is read
 * from, its period, and the texts that explain its basis and scope. No rate is held here: an entry
 * only points to the ledger, so a new rate needs no change in this list. The types at the end are
 * derived from the list, and the input schema of the calculators takes its allowed values from it
 * too, so an added entry is accepted there at once.
 */
import { defined } from '../../money/defined.ts';

/** The late-payment interest of the tax procedure law runs at the surcharge's rate, so two types share a code. */
export const LEGAL_RATE_TYPES = defined(
  [
    {
      type: 'yasal_faiz',
      code: 'YASAL_FAIZ_YILLIK',
      period: 'yillik',
      label: 'Yasal (kanuni) faiz',
      basis: '3095 sayılı Kanuni Faiz ve Temerrüt Faizine İlişkin Kanun md. 1',
      scope:
        'Sözleşmede faiz kararlaştırılmamış adi (ticari olmayan) borç ilişkilerinde temerrüt faizi ve kanuni faiz.',
    },
    {
      type: 'ticari_temerrut',
      // Not the advance rate itself: by law it counts from 1 January, and from 1 July only if it moved five points.
      code: 'TICARI_TEMERRUT_FAIZI_YILLIK',
      period: 'yillik',
      label: 'Ticari temerrüt faizi (TCMB avans oranı)',
      basis: '3095 sayılı Kanun md. 2/2; TCMB kısa vadeli avans işlemleri faiz oranı',
      scope: 'Ticari işlerde sözleşmede oran kararlaştırılmamışsa uygulanan temerrüt faizi.',
    },
    {
      type: 'tecil_faizi',
      code: 'TECIL_FAIZI_YILLIK',
      period: 'yillik',
      label: 'Tecil faizi',
      basis: '6183 sayılı Amme Alacaklarının Tahsil Usulü Hakkında Kanun md. 48',
      scope: 'Vergi dairesinin taksitlendirdiği (tecil ettiği) kamu alacağına uygulanan faiz.',
    },
    {
      type: 'gecikme_zammi',
      code: 'GECIKME_ZAMMI_AYLIK',
      period: 'aylik',
      label: 'Gecikme zammı (6183 md. 51)',
      basis: '6183 sayılı Kanun md. 51; oran Cumhurbaşkanı Kararıyla belirlenir',
      scope:
        'Vadesinde ödenmeyen vergi, resim ve harçlar ile vergi ziyaı cezası. Mahkemelerin verdiği para cezalarında oranın yarısı uygulanır; usulsüzlük cezası ve idari para cezası gibi diğer cezalarda uygulanmaz. Geç verdiği beyannameyi pişmanlıkla kendisi bildiren, aynı oranda pişmanlık zammı öder; onda başlayan her ay tam sayılır (VUK md. 371/5). SGK primleri kapsam dışıdır: onlara 5510 sayılı Kanun md. 89’daki gecikme cezası ve gecikme zammı uygulanır.',
    },
    {
      type: 'gecikme_faizi',
      code: 'GECIKME_ZAMMI_AYLIK',
      period: 'aylik',
      label: 'Gecikme faizi (VUK md. 112)',
      basis:
        '213 sayılı Vergi Usul Kanunu md. 112/3: ikmalen, re’sen veya idarece tarh edilen vergilerde 6183 md. 51 gecikme zammı oranında',
      scope: 'Sonradan tarh edilen vergide normal vade ile tarhiyat arasında geçen süre.',
    },
    {
      type: 'yeniden_degerleme',
      code: 'YENIDEN_DEGERLEME_ORANI',
      period: 'tek',
      label: 'Yeniden değerleme oranı',
      basis:
        '213 sayılı Vergi Usul Kanunu mükerrer md. 298; oran Hazine ve Maliye Bakanlığı tebliğiyle ilan edilir',
      scope: 'Maktu had ve tutarların yıllık güncellenmesi.',
    },
  ],
  'Oran değerleri yasal parametre defterinden okunur.',
  '2000-01-01',
);
/**
 * Stands apart from the list because it names a minimum amount and not a rate; inside the list it
 * would turn into a type the user could choose.
 */
export const SURCHARGE_MINIMUM_CODE = 'GECIKME_ZAMMI_ASGARI_TUTAR';
/**
 * Follows the list, so code that is keyed by type or period is checked against the entries as they
 * stand.
 */
export type LegalRateType = (typeof LEGAL_RATE_TYPES.value)[number];

/**
 * A new period in the list needs a text here before the code compiles. The yearly text states the
 * 365 days that PERIOD_DAYS divides by, so the two must agree. A single-use rate has no entry in
 * PERIOD_DAYS and therefore can't go through the daily accrual.
 */
export const LEGAL_PERIOD_TEXTS: Readonly<Record<LegalRateType['period'], string>> = {
  aylik: 'aylık oran (dolan her ay için)',
  yillik: 'yıllık oran (gün ÷ 365)',
  tek: 'tek seferlik oran',
};
