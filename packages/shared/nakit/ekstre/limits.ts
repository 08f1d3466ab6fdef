/*
 * Holds the thresholds that reading and matching statements compare against, each wrapped with the
 * reason for its value. Matching code reads `.value` where it compares, so one change here reaches
 * several matchers: the three-day tolerance bounds card money, discounts and deposits alike.
 * Shares are fractions of one, and names with MINOR count kuruş.
 */
import { defined } from '../../money/defined.ts';

/**
 * The `const` type parameter keeps literal types, so callers see the exact number or a readonly
 * object.
 */
const practical = <const Value>(value: Value, basis: string) => defined(value, basis, '2026-01-01');
const IN_MEMORY = 'Seçilen dosya yüklenene kadar bellekte tutulur.';

/**
 * 20 MiB; with three sessions a user may hold 60 MiB, so these limits multiply.
 */
export const STATEMENT_MAX_FILE_BYTES = practical(20 * 1_048_576, IN_MEMORY);
export const STATEMENT_SESSIONS_PER_USER = practical(3, IN_MEMORY);
export const STATEMENT_SESSION_TTL_MINUTES = practical(60, IN_MEMORY);
export const STATEMENT_MAX_LINES = practical(20_000, 'Bir ekstre tek işlemde eşleştirilir ve kaydedilir.');

export const EXCEL_HEADER_SEARCH_ROWS = practical(30, 'Bankalar başlığın üstüne hesap bilgilerini yazar.');
export const EXCEL_SERIAL_RANGE = practical({ min: 25_569, max: 73_050 }, '1970–2099 yıllarının günleri.');
/**
 * Day zero is two days before 1 January 1900, as spreadsheets count a 29 February 1900 that never
 * was; serial 25,569 thus gives 1 January 1970.
 */
export const EXCEL_SERIAL_EPOCH = practical('1899-12-30', 'Hesap tablolarının 1900 tarih düzeni.');

/**
 * Also caps how long after a record's day its money may come, even where a wider reach is given.
 * Keep it no larger than the maximum below, since `broughtTogether` tries the reaches in this
 * order and near days must win.
 */
export const STATEMENT_MATCH_TOLERANCE_DAYS = practical(3, 'Hafta sonuna düşen vade ilk iş günü ödenir.');
export const STATEMENT_MAX_TOLERANCE_DAYS = practical(15, 'Daha genişi komşu ayın taksitine uzanır.');
export const MANUAL_MATCH_WINDOW_DAYS = practical(30, 'Kısmi ödeme çoğunlukla vadenin ayı içinde yapılır.');
export const LATE_PAYMENT_REACH_DAYS = practical(
  120,
  'Vadesi geçen bir borç, ödendiği aylarca işlenmese de planda bekler; programın kendi ölçütüdür.',
);
/**
 * Inclusive: a paper of 100,000 may have brought 50,000, but not the full 100,000.
 */
export const LEAST_DISCOUNTED_SHARE = practical(
  0.5,
  'Kırdırılan çek veya senetten kesilen faiz ve masraf tutarın yarısını geçmez.',
);
export const MOST_LATE_INTEREST = practical(
  0.1,
  'Geciken taksit ve vergiyle birlikte gecikme faizi ya da zammı da alınır; iki aylık gecikme bunu geçmez.',
);
export const MOST_YEARLY_INTEREST = practical(
  0.75,
  'Vadesinde tek seferde kapanan kredinin faizi ve BSMV’si anaparayla birlikte alınır; bir yılda bunu geçmez.',
);
/**
 * A planned 50,000 lira settled by 52,345.67 is 4.7 % off and passes.
 */
export const NEAR_ESTIMATE = practical(
  0.1,
  'Ücret ve vergi tahmini ödenenden çoğunlukla yüzde ondan az sapar.',
);
export const TRANSFER_FEE = practical(
  0.02,
  'Yurt dışı transferde bankalar birkaç on dolar masraf alır: gelen para o kadar eksik, giden o kadar fazladır.',
);
export const MOST_KEPT_BACK = practical(
  0.2,
  'Ödeyen tevkif edilen KDV’yi, kira veya kâr payının stopajını ya da iskontoyu düşer; en çoğu beşte birdir.',
);
export const MOST_SOLD_ON_ARRIVAL = practical(
  0.5,
  'Banka ihracat bedelinin bir bölümünü gelirken liraya çevirir: döviz hesabına o kadar eksik girer.',
);
/**
 * The last two digits are kuruş, so this is 5,000 lira.
 */
export const MOST_SLIP_DUTIES_MINOR = practical(
  5_000_00,
  'Tahakkuk fişi vergiyle birlikte beyannamenin ve eklerinin damga vergisini de ister; yıllık beyannamede bile bunu geçmez.',
);
export const MOST_WAGE_DUTIES = practical(
  0.1,
  'Muhtasar beyannamenin fişinde ücretlerden kesilen damga vergisi de vardır; gelir vergisinin onda birini geçmez.',
);
export const MOST_RECOURSE_COSTS = practical(
  0.25,
  'Ödenmeyen çek veya senedin hamili bedelle birlikte faiz, gider ve komisyon ister (TTK md. 725 ve 810); daha büyük bir fark başka bir ödemedir.',
);
/**
 * An agreement with a higher rate raises this ceiling, a lower one doesn't reduce it. Of 1,000
 * lira the bank may keep 50, and 52.50 with the tax below.
 */
export const MOST_CARD_COMMISSION = practical(
  0.05,
  'Üye işyeri kaydı yoksa kartla tahsilatta daha büyük bir fark komisyon sayılmaz.',
);
export const CARD_COMMISSION_TAX = practical(0.05, 'Banka komisyonun BSMV’sini de keser.');
export const MAX_MANUAL_CANDIDATES = practical(
  500,
  'Aynı kirayı ya da aidatı yüzlerce kişi ödeyebilir; adı geçmeyen bir ödeme hepsinin olabilir.',
);
export const MUAVIN_MATCH_WINDOW_DAYS = practical(3, 'Banka hareketi birkaç gün içinde deftere işlenir.');

export const MIN_TOKEN_LENGTH = practical(3, 'Daha kısa sözcükler kısaltma ve eklerdir.');
/**
 * Written as folded text, in lower case without Turkish letters; a word spelled otherwise would
 * never match.
 */
export const GENERIC_DESCRIPTION_WORDS = practical(
  'eft havale fast gelen giden odeme odemesi tahsilat tahsilati islem islemi hesap hesabi banka bankasi hareketi ltd sti san tic sanayi ticaret limited anonim sirketi ile icin nolu'.split(
    ' ',
  ),
  'Hemen her ekstre açıklamasında ve unvanda geçer; kayıtları birbirinden ayırmaz.',
);

/**
 * 1,500 lira is round, 1,550 isn't.
 */
export const ROUND_MINOR = practical(
  100_00,
  'Yuvarlak tutarlar birçok kişiye ödenir; kuruşuna kadar aynı olan başka bir tutar aynı paradır.',
);

/** Also with an ending, as in "kirası". */
export const PURPOSE_WORDS = practical(
  'kira aidat bedel ucret fatura fat ft taksit borc alacak hizmet uyelik abone okul kurs kayit depozito kapora avans cari mahsup siparis satis alis alim mal urun proje daire ofis dukkan blok bina site kat donem adina ait gonderen alici hesab sayin bey hanim sube ref aciklama kdv stopaj senet senedi cek bono takas portfoy tahsil para nakit yatan yatir yatiril atm transfer duzenli otomatik talimat ocak subat mart nisan mayis haziran temmuz agustos eylul ekim kasim aralik'.split(
    ' ',
  ),
  'Ödemenin ne için olduğunu söyler; adın yanında dursa da kimsenin adı değildir.',
);

/**
 * At 200 active rules and 20,000 lines, one reading may take four million tests, so the pattern
 * and text lengths matter.
 */
export const STATEMENT_RULE_LIMITS = practical(
  {
    textPatternMaxLength: 200,
    regexPatternMaxLength: 200,
    regexMaxRepeat: 100,
    matchTextMaxLength: 300,
    maxActiveRules: 200,
    maxTotalRules: 500,
    previewSamples: 8,
    maxStatementsScanned: 60,
  },
  'Kurallar ekstre her okunduğunda bütün satırlara uygulanır.',
);
