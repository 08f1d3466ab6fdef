/*
 * Holds the table that sorts balance sheet accounts into monetary, non-monetary, equity and result
 * of the period by the prefix of their code. The table is searched from the top, so its order is
 * part of the rule: narrow exceptions first, then groups, and the single digits '1' to '5' as
 * catch-alls. classes.ts does the search and puts CARRIED_RESULT_RULE in front of the table while
 * the income accounts are open. A new exception has to stand above each broader prefix that covers
 * it.
 */
import type { MonetaryClass } from '#shared/kapanis/inflation-effect.ts';
import { defined } from '#shared/money/defined.ts';

export interface ClassRule {
  /**
   * Matched against the start of the account code. 159 is taken by the advances before '15' can
   * claim it as stock, 153 goes to '15', and 120 falls through to '1'. A prefix placed below a
   * shorter one that covers it would have no effect.
   */
  prefixes: readonly string[];
  /**
   * The class used for the whole balance of the account, even where a doubt says that part of it
   * may belong elsewhere.
   */
  monetaryClass: MonetaryClass;
  label: string;
  /** What someone has to look at, because the code alone doesn't settle the class. */
  doubt?: string;
  /**
   * An explanation that leaves the class settled. If a rule had both, the doubt would be shown in
   * its place, and only a doubt marks the line as 'DOGRULANMALI'.
   */
  note?: string;
}

/**
 * Takes the class first, so that the table below reads by class and a row can't leave it out. The
 * remarks are spread in last; without them both fields stay absent and the line counts as settled.
 */
const rule =
  (monetaryClass: MonetaryClass) =>
  (
    label: string,
    prefixes: readonly string[],
    remarks: Pick<ClassRule, 'doubt' | 'note'> = {},
  ): ClassRule => ({
    prefixes,
    monetaryClass,
    label,
    ...remarks,
  });
const monetary = rule('parasal');
const nonMonetary = rule('parasal_olmayan');
/**
 * Used for prefixes in class 5 only, so an equity line is on the 'pasif' side.
 */
const equity = rule('ozkaynak');

/** Costs and progress payments of construction over several years. */
export const LONG_TERM_CONSTRUCTION = ['170', '171', '172', '173', '174', '175', '176', '177', '178', '35'];

/** The first rule whose prefix fits decides, so single accounts stand before their groups. */
export const MONETARY_CLASS_RULES = defined<readonly ClassRule[]>(
  [
    nonMonetary('Avanslar', ['159', '179', '259', '269', '279', '340', '349', '440', '449'], {
      doubt:
        'Mal, hizmet veya duran varlık teslimiyle kapanacak avans parasal olmayan, parayla geri ödenecek avans parasal kıymettir.',
    }),
    monetary('Depozito ve teminatlar', ['126', '226', '326', '426'], {
      doubt:
        'Parayla geri ödenecek depozito ve teminat parasal, parasal olmayan bir kıymete mahsup edilecek olan parasal olmayan kıymettir.',
    }),
    monetary('Diğer menkul kıymetler', ['118', '119'], {
      doubt: 'Hisse senedi niteliğindeki kıymetler ve bunların karşılığı parasal olmayan kıymettir.',
    }),
    nonMonetary('Bağlı menkul kıymetler ve diğer mali duran varlıklar', ['240', '241', '248', '249'], {
      doubt: 'Ortaklık payları parasal olmayan, tahvil ve bono gibi borçlanma araçları parasal kıymettir.',
    }),
    nonMonetary('Sermaye taahhütleri', ['243', '246'], {
      doubt: 'İştirakin yalnız ödenmiş kısmı düzeltilir; taahhüt bu nedenle iştirak tutarından düşüldü.',
    }),
    monetary(
      'Çeşitli varlık ve yükümlülükler',
      ['197', '198', '199', '297', '393', '397', '399', '493', '499'],
      {
        doubt:
          'Hesap farklı nitelikte kalemler taşıyabilir; parayla kapanmayacak olanlar parasal olmayan kıymettir.',
      },
    ),
    nonMonetary('Yapılmakta olan yatırımlar', ['258'], {
      doubt:
        'Yatırım dönemine ait düzeltme farkı dönem kazancı yerine özel fon hesabında izlenebilir; tahmini etkiye dahil edildi.',
    }),
    nonMonetary('Hisse senetleri ve ortaklık payları', ['110', '24']),
    nonMonetary('Stoklar', ['15', '293', '294', '298']),
    nonMonetary('Yıllara yaygın inşaat ve onarım', LONG_TERM_CONSTRUCTION, {
      note: 'Düzeltme farkı iş bitene kadar 697 hesabında bekler; tahmini etkiye katılmadı.',
    }),
    nonMonetary('Peşin ödenen giderler ve peşin tahsil edilen gelirler', ['180', '280', '380', '480']),
    nonMonetary('Duran varlıklar ve birikmiş amortismanları', ['25', '26', '27', '299']),
    monetary('Hazır değerler ve borçlanma araçları', ['10', '11']),
    monetary('Alacaklar ve tahakkuklar', ['1', '2']),
    monetary('Borçlar, karşılıklar ve tahakkuklar', ['3', '4']),
    equity('Değer artış fonları ve özel fonlar', ['522', '523', '529', '549'], {
      doubt:
        'Fonun düzeltileceği mi, düzeltmede kapatılacağı mı kaynağına bağlıdır; yeniden değerleme fonları ilk düzeltmede özkaynak sayılmaz.',
    }),
    rule('donem_sonucu')('Dönem net kârı veya zararı', ['59'], {
      note: 'Dönemin sonucu kendi döneminde düzeltilmez.',
    }),
    equity('Sermaye, yedekler ve geçmiş yıl sonuçları', ['5']),
  ],
  'VUK mükerrer md. 298/A; 555 Sıra No.lu VUK Genel Tebliği ekindeki parasal ve parasal olmayan kıymet listeleri.',
  '2023-12-30',
);

/** While this period's result still lies on the income accounts, that on 590 or 591 is last year's. */
export const CARRIED_RESULT_RULE = equity('Önceki yıldan devreden sonuç', ['59'], {
  doubt:
    'Gelir hesapları açık olduğu için bakiye önceki yılın sonucu sayıldı; 570 / 580 hesabına aktarılmalıdır.',
});

/**
 * Takes the place of the rule's own doubt and is set even where the rule has none, so an account
 * outside the chart is never shown as settled, though it keeps the class of the rule it matched.
 */
export const UNKNOWN_ACCOUNT_DOUBT = 'Hesap Tekdüzen Hesap Planı’nda yok; bulunduğu gruba göre sınıflandı.';
