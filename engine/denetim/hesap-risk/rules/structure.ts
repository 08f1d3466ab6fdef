// Balances that the chart of accounts doesn't expect at the end of a period.

import { tekduzenAccount } from '#shared/analiz/tablolar/chart/accounts.ts';
import { ownMethod, type RiskSeverity } from '#shared/denetim/hesap-risk/scoring.ts';
import { type Decimal, moneyEquals, ZERO } from '#shared/money/decimal.ts';
import type { ScanLine } from '../context.ts';
import {
  applied,
  balanceOf,
  creditOf,
  GENERAL,
  type HesapRiskRule,
  hasBalance,
  hit,
  hitsOf,
  isContra,
  isCredit,
  isOf,
  LINKS,
  label,
  notComputable,
  outOfScope,
  type RuleHit,
  sideText,
  stands,
  step,
  structural,
  THP_BASIS,
  TOLERANCE,
} from '../rule.ts';

/**
 * What differs between temporary accounts; the rest of the hit is built the same way for each of
 * them.
 */
interface TemporaryAccount {
  /**
   * Sets the severity of the hit itself, so one rule can report advances as ORTA and count
   * differences as KRITIK.
   */
  severity: RiskSeverity;
  /**
   * Finishes the message after a semicolon, so it starts in lower case and brings its own full
   * stop.
   */
  clause: string;
  suggestion: string;
  /**
   * Display text, not a lookup key: it may hold more than one code, as '135, 689' does for 197.
   */
  related: string;
}

/**
 * The keys also define the rule's scope, so adding an account here makes the rule cover it. The
 * appliesTo text and the basis string name the accounts separately and have to be kept in step by
 * hand.
 */
const HESAPRISK_GECICI_HESAPLAR = ownMethod<Readonly<Record<string, TemporaryAccount>>>(
  {
    195: {
      severity: 'ORTA',
      clause: 'iş avansı harcama belgesiyle kapatılmamış.',
      suggestion: 'Harcama belgelerini toplayıp avansı kapatın; artan tutarı tahsil edin.',
      related: '135',
    },
    196: {
      severity: 'ORTA',
      clause: 'personel avansı ücretten mahsup edilmemiş.',
      suggestion:
        'Avansı izleyen bordroda mahsup edin; ücrete mahsuben verilen avansın stopajını kontrol edin.',
      related: '335',
    },
    197: {
      severity: 'KRITIK',
      clause: 'sayım noksanının nedeni bulunup kapatılmamış.',
      suggestion:
        'Noksanı sorumlusundan alacak yazın veya gidere aktarın; KDV ve KKEG etkisini değerlendirin.',
      related: '135, 689',
    },
    397: {
      severity: 'KRITIK',
      clause: 'sayım fazlasının nedeni bulunup kapatılmamış.',
      suggestion: 'Kaydedilmemiş alış veya tahsilatı araştırın; nedeni bulunamayan fazlayı gelir yazın.',
      related: '679',
    },
  },
  `${THP_BASIS}: 195, 196, 197 ve 397 hesap açıklamaları.`,
);

/**
 * Any remaining balance counts, on either side, because these accounts are expected to be closed
 * within the period.
 */
export const GECICI_HESAP_BAKIYESI: HesapRiskRule = {
  code: 'GECICI_HESAP_BAKIYESI',
  name: 'Geçici hesapta dönem sonu bakiyesi',
  severity: 'ORTA',
  appliesTo:
    '195 İş Avansları, 196 Personel Avansları (orta); 197 Sayım ve Tesellüm Noksanları, 397 Sayım ve Tesellüm Fazlaları (kritik)',
  description:
    'Dönem içinde kapatılması gereken geçici hesaplarda dönem sonu bakiyesi bulunup bulunmadığını denetler. Sayım ve tesellüm farklarının (197 / 397) açık kalması kasa veya stok farkının araştırılmadığını gösterir ve kritik sayılır.',
  basis: HESAPRISK_GECICI_HESAPLAR.basis,
  thresholdText: 'Eşik yok: 1 TL teknik toleransı aşan her dönem sonu bakiyesi isabet eder.',
  ...structural('hesap açıklamaları'),
  treatment: [
    step('Açık kalemlerin listesini (kişi, tarih, tutar) çıkarın ve nedenlerini belgeleyin.', 'muhasebe'),
    step(
      'Sayım ve tesellüm farklarında sayım tutanağını, tutanağı imzalayanları ve sorumluyu belirleyin.',
      'yonetim',
    ),
    step(
      'Kesinleşen farkların vergi etkisini (kanunen kabul edilmeyen gider, gelir kaydı) değerlendirin.',
      'musavir',
    ),
  ],
  documents: [
    'Avans kapama belgeleri (fatura, gider pusulası)',
    'Sayım tutanakları',
    'Fark araştırma raporu',
  ],
  related: [LINKS.balanceSheet],
  // A line without a main code is looked up as an empty string, which is not a key of the table,
  // so it stays out of scope.
  scope: ({ mainCode }) => (mainCode ?? '') in HESAPRISK_GECICI_HESAPLAR.value,
  evaluate: (_, lines) =>
    applied(
      lines.filter(hasBalance).flatMap((line) => {
        // Uses the same table as the scope, so each scoped line finds its entry.
        const account = HESAPRISK_GECICI_HESAPLAR.value[line.mainCode ?? ''];
        // The index can give undefined for an unknown code. Returning an empty array lets flatMap
        // drop such a line, while a single hit is kept as one element.
        if (!account) return [];
        return hit(
          line,
          account.severity,
          `${label(line)} dönem sonunda ${balanceOf(line)} ${sideText(line.net)} bakiye veriyor; ${account.clause}`,
          { bakiye: balanceOf(line), ilgiliHesap: account.related },
          { suggestions: [account.suggestion] },
        );
      }),
    ),
};

/**
 * A 368 balance does not prove default, as it may be an instalment plan being paid on time. The
 * severity therefore rests on a flag from the context rather than on the amount.
 */
export const VADESI_GECMIS_VERGI_368: HesapRiskRule = {
  code: 'VADESI_GECMIS_VERGI_368',
  name: 'Vadesi geçmiş veya taksitlendirilmiş kamu borcu (368)',
  severity: 'ORTA',
  appliesTo:
    '368 Vadesi Geçmiş, Ertelenmiş veya Taksitlendirilmiş Vergi ve Diğer Yükümlülükler (alacak bakiyeli satırlar)',
  description:
    '368 hesabında bakiye bulunup bulunmadığını denetler. 368 usulüne uygun tecil veya yapılandırmayla taksitlendirilmiş borçları da içerir; taksitleri ödenen yapılandırma gecikme zammı, haciz ya da ihaleden yasaklama doğurmadığı için varsayılan şiddet ortadır. Bakiye vadesi geçmiş olarak işaretlenirse kritik olur.',
  basis: '6183 sayılı AATUHK md. 48 ve 51 (tecil, gecikme zammı); THP 368 hesap açıklaması.',
  thresholdText:
    'Eşik yok: 1 TL teknik toleransı aşan her alacak bakiye isabet eder; varsayılan orta, vadesi geçmiş işaretliyse kritik.',
  ...structural('hesap açıklaması'),
  treatment: [
    step(
      'Borcun türünü, vadesini ve varsa taksit planını vergi dairesi ve SGK kayıtlarından doğrulayın.',
      'muhasebe',
    ),
    step('Gecikme zammı ve faiz yükünü hesaplayıp nakit planına ekleyin.', 'finans'),
    step('Taksit planına uyumu ve yapılandırma imkânlarını mali müşavirinizle değerlendirin.', 'musavir'),
  ],
  documents: ['Tecil veya yapılandırma kararı', 'Taksit ödeme dekontları', 'Borç durum yazısı'],
  related: [LINKS.compliance],
  scope: creditOf('368'),
  // The overdue flag is one value for the whole run: when it is set, every credit line of 368
  // becomes KRITIK and gets the overdue wording. There is no marking per line.
  evaluate: ({ overdue368 }, lines) =>
    applied(
      lines.filter(isCredit).map((line) =>
        hit(
          line,
          overdue368 ? 'KRITIK' : 'ORTA',
          overdue368
            ? `${stands(line)} ve vadesi geçmiş olarak işaretlendi; gecikme zammı, haciz ve kamu ihalelerine katılamama riski var.`
            : `${stands(line)}; vadesi geçmiş, ertelenmiş veya taksitlendirilmiş vergi ve SGK borcu bulunuyor. Usulüne uygun tecil veya yapılandırma taksitleri ödeniyorsa risk sınırlıdır; vadesi geçmişse kritik değerlendirin.`,
          { bakiye: balanceOf(line) },
          {
            suggestions: [
              'Gecikme zammı ve faiz yükünü hesaplayın; taksit planına uyulduğunu gösteren yapılandırma ve ödeme belgelerini dosyalayın.',
            ],
          },
        ),
      ),
    ),
};

/**
 * Groups are matched by their two digits. The extra list adds 195 and 196 singly, because their
 * group 19 is not covered as a whole. The orta list widens nothing; it just raises the severity of
 * accounts already in scope through groups 12 and 32.
 */
const HESAPRISK_HAREKETSIZ_KAPSAM = ownMethod<Record<'groups' | 'extra' | 'orta', readonly string[]>>(
  { groups: ['12', '13', '15', '32', '33', '34'], extra: ['195', '196'], orta: ['120', '320'] },
  'Program yöntemi: cari, avans ve stok hesapları olağan işleyişte dönem içinde hareket görür.',
);
/**
 * Short name for the lists, shared by the scope, the severity choice and the appliesTo text, so
 * these follow a change in the table.
 */
const DORMANT = HESAPRISK_HAREKETSIZ_KAPSAM.value;
/**
 * Minimum period length in months. Exactly 6 months is long enough, 5 is not.
 */
const HESAPRISK_HAREKETSIZ_AY = ownMethod(
  6,
  'Program yöntemi: vadeli alacak ve borç vadesine kadar hareket görmez; yarım yıldan kısa dönemde hareketsizlik aranmaz.',
);

/** Nothing was booked but the balance that was carried forward. */
function noMovement({ net, debitTotal, creditTotal }: ScanLine): boolean {
  // Missing totals count as zero. Evaluate calls noMovement just when the trial balance has
  // movement totals, so a gap there concerns a single line, not the whole table.
  const are = (debit: Decimal, credit: Decimal) =>
    moneyEquals(debitTotal ?? ZERO, debit, TOLERANCE) && moneyEquals(creditTotal ?? ZERO, credit, TOLERANCE);
  // Accepts both ways of carrying an opening balance: left out of the totals (0 and 0) or included
  // on its own side. A net of 5.000 with debit 5.000 and credit 0 is unmoved, whereas debit 8.000
  // and credit 3.000 give the same net but show bookings. For a net of -2.000 the expected pair is
  // 0 and 2.000.
  return are(ZERO, ZERO) || (net.gt(0) ? are(net, ZERO) : are(ZERO, net.neg()));
}

/**
 * Needs three things together: a period that is long enough, a previous trial balance, and an
 * unchanged balance. Missing either of the first two ends the rule with a stated reason instead of
 * an empty result.
 */
export const HAREKETSIZ_BAKIYE: HesapRiskRule = {
  code: 'HAREKETSIZ_BAKIYE',
  name: 'Hareketsiz bakiye',
  severity: 'DUSUK',
  appliesTo: `${DORMANT.groups.join(', ')} grupları ve ${DORMANT.extra.join(', ')} hesapları (120 ve 320'de orta)`,
  description:
    'Önceki dönem mizanı varsa bakiyesi değişmemiş ve dönem içinde hareket görmemiş cari, avans ve stok hesaplarını bulur. Hareketsiz alacak tahsil edilemiyor, hareketsiz borç ödenmiyor veya kayıt gerçeği yansıtmıyor olabilir.',
  basis: HESAPRISK_HAREKETSIZ_KAPSAM.basis,
  thresholdText:
    'Bakiye farkı ≤ 1 TL ve dönem içi hareket yok (hareket toplamı yoksa yalnız bakiye karşılaştırılır).',
  ...GENERAL,
  treatment: [
    step('Bakiyenin dayanağını (sözleşme, fatura, mutabakat) kontrol edin.', 'muhasebe'),
    step(
      'Tahsil veya ödeme kabiliyeti kalmamışsa karşılık ya da kayıttan çıkarma işlemini değerlendirin.',
      'musavir',
    ),
  ],
  documents: ['Cari hesap mutabakat mektupları', 'Bakiye dayanak belgeleri'],
  related: [{ route: '/analiz/donem-karsilastirma', title: 'Dönem Karşılaştırma' }],
  // Contra accounts and exact zero nets are left out before any comparison with the earlier period
  // is made.
  scope: (line) =>
    line.mainCode !== null &&
    !isContra(line) &&
    !line.net.isZero() &&
    (DORMANT.groups.includes(line.group) || isOf(line, DORMANT.extra)),
  // The order of the two guards matters: a short period is reported as out of scope even when the
  // previous trial balance is missing too, so the user is not asked to upload one that would not
  // help.
  evaluate({ previousOf, previousLabel, hasMovementTotals, months }, lines) {
    if (months < HESAPRISK_HAREKETSIZ_AY.value)
      return outOfScope(
        `Dönem ${months} aylık; vadeli bakiyeler bu sürede hareket görmeyebilir. Hareketsiz bakiye en az ${HESAPRISK_HAREKETSIZ_AY.value} aylık dönemde aranır.`,
      );
    // Without the lookup there is nothing to compare with. Returning an applied result here would
    // read as if no dormant balance had been found.
    if (!previousOf)
      return notComputable(
        'Önceki dönem mizanı yok; hareketsiz bakiye karşılaştırması yapılamadı. Önceki dönemin mizanını yükleyip analiz edin.',
      );
    // Stays empty when the previous period has no label, so the message still reads as a whole
    // sentence.
    const period = previousLabel ? ` (${previousLabel})` : '';
    // The message must say which test was made. Without movement totals an equal balance is weaker
    // evidence, as bookings in the period may have cancelled out.
    const tail = hasMovementTotals
      ? ' ve dönem içinde hareket görmemiş.'
      : '; mizanda hareket toplamları bulunmadığı için yalnız bakiyeler karşılaştırıldı.';
    return applied(
      hitsOf(lines, (line) => {
        // The balance test comes first, so the earlier line is looked up just for lines that have
        // one. The lookup uses the full code, so a sub-account is compared with itself and not
        // with its main account.
        const before = hasBalance(line) && previousOf(line.code);
        // A code absent from the previous period is new and cannot be dormant. Nets are compared
        // with their sign: 5.000 debit against 5.000 credit is a change of 10.000, not an equal
        // balance. The movement test is skipped when the trial balance has no such totals.
        if (
          !before ||
          !moneyEquals(line.net, before.net, TOLERANCE) ||
          (hasMovementTotals && !noMovement(line))
        )
          return false;
        // Both balances are shown because they may differ slightly within the tolerance although
        // the text calls them the same.
        return hit(
          line,
          isOf(line, DORMANT.orta) ? 'ORTA' : 'DUSUK',
          `${label(line)} ${balanceOf(line)} ${sideText(line.net)} bakiyesi önceki dönemle${period} aynı (${balanceOf(before)})${tail}`,
          {
            bakiye: balanceOf(line),
            onceki: balanceOf(before),
            ...(previousLabel && { oncekiDonem: previousLabel }),
          },
          {
            suggestions: [
              'Bakiyenin dayanağını kontrol edin; tahsil veya ödeme kabiliyeti kalmamışsa karşılık ya da kayıttan çıkarma işlemini değerlendirin.',
            ],
          },
        );
      }),
    );
  },
};

/**
 * Reports at most one fault per line, the first found: the form of the code, then its place in the
 * chart, then the name. A line with an unknown account and an empty name is thus reported for the
 * account alone.
 */
function codeFault(line: ScanLine): RuleHit | false {
  const { code, mainCode, klass, name } = line;
  // Puts the full code into the figures of each fault; the caller can add further entries, as the
  // unknown account case does with anaHesap.
  const fault = (text: string, more = {}) => hit(line, 'DUSUK', text, { kod: code, ...more });
  // A class without a main code means the code starts like an account but is too short, such as
  // "12". With no class either, it cannot be placed in the chart at all. From here on mainCode is
  // known to be set.
  if (!mainCode)
    return fault(
      klass
        ? `"${code}" kodu üç haneli bir ana hesap değil (grup veya sınıf düzeyi satır); alt hesaplarla birlikte yüklendiyse çift sayım olabilir.`
        : `"${code}" hesap kodu sayısal bir ana hesap koduyla başlamıyor; Tekdüzen Hesap Planı'na eşlenemedi.`,
    );
  // A text comparison, which works because the class is one digit: '7' is checked, while '8' and
  // '9' skip the chart lookup. Lines of those two classes still go on to the name test.
  if (klass < '8' && !tekduzenAccount(mainCode))
    return fault(
      `${code} kodunun ana hesabı (${mainCode}) Tekdüzen Hesap Planı hesap çerçevesinde tanımlı değil.`,
      { anaHesap: mainCode },
    );
  return name ? false : fault(`${code} hesabının adı boş; mizan satırı tanımlanamıyor.`);
}

/**
 * Checks data quality rather than balances, so amounts play no part and a line with a zero balance
 * can hit too.
 */
export const HESAP_PLANI_DISI_KOD: HesapRiskRule = {
  code: 'HESAP_PLANI_DISI_KOD',
  name: 'Hesap planı dışı kod veya eksik ad',
  severity: 'DUSUK',
  appliesTo: 'Tüm mizan satırları (8 serbest ve 9 nazım sınıfları kod yönünden denetlenmez)',
  description:
    'Hesap kodunun Tekdüzen Hesap Planı hesap çerçevesine uyup uymadığını, üç haneli bir ana hesapla başlayıp başlamadığını ve hesap adının dolu olup olmadığını denetler (veri kalitesi).',
  basis: `${THP_BASIS}.`,
  thresholdText: 'Eşik yok: çerçevede olmayan ana hesap, üç haneden kısa kod veya boş ad isabet eder.',
  ...structural('hesap çerçevesi'),
  treatment: [
    step('Muhasebe programındaki hesap planını Tekdüzen Hesap Planı ile eşleyin.', 'muhasebe'),
    step('Hatalı kodlu kayıtları doğru hesaba aktarın ve mizanı yeniden yükleyin.', 'muhasebe'),
  ],
  documents: ['Hesap planı dökümü', 'Kod eşleme tablosu'],
  related: [{ route: '/veri/belge-yukle', title: 'Belge yükle' }],
  // Takes in lines without a main code, which the other rules' scopes leave out; they are the ones
  // codeFault tests first.
  scope: () => true,
  evaluate: (_, lines) => applied(hitsOf(lines, codeFault)),
};
