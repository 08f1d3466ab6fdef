/*
 * Finds accounts whose balance sits on the side opposite to their character and turns each into a
 * risk hit with correction advice. A rule's scope first picks the trial balance lines by main code
 * or character, and its evaluate then keeps those on the wrong side. Bank account 102 is held out
 * of the general rule and handled by the second one, since an overdrawn bank account can be real
 * credit use and gets a milder severity. The advice table and its fallback serve the general rule,
 * while the bank rule carries its own text.
 */
import type { ScanLine } from '../context.ts';
import {
  applied,
  balanceOf,
  type HesapRiskRule,
  hit,
  hitsOf,
  isCredit,
  isDebit,
  LINKS,
  label,
  type RuleHit,
  sideText,
  stands,
  step,
  structural,
  THP_BASIS,
} from '../rule.ts';

/**
 * Keys have three lengths: a three-digit main account, a two-digit group or a one-digit class.
 * They are written as numbers but looked up as strings. An optional related value is display text
 * and can list several accounts, as under 60.
 */
const REVERSE_ADVICE: Readonly<Record<string, { text: string; related?: string }>> = {
  100: {
    text: 'Kasa alacak bakiye veremez; kaydedilmemiş tahsilatı veya ortaktan alınan parayı bulup kayda alın.',
    related: '331',
  },
  120: {
    text: 'Müşteriden alınan fazla ödeme 340 Alınan Sipariş Avansları hesabına aktarılmalı, kesilmemiş fatura varsa düzenlenmelidir.',
    related: '340',
  },
  131: { text: 'Ortağa borç 331 Ortaklara Borçlar hesabında izlenmelidir.', related: '331' },
  159: { text: 'Avansı aşan alış bedeli 320 Satıcılar hesabına aktarılmalıdır.', related: '320' },
  320: {
    text: 'Satıcıya yapılan fazla ödeme 159 Verilen Sipariş Avansları hesabına aktarılmalı, işlenmemiş fatura varsa kaydedilmelidir.',
    related: '159',
  },
  331: {
    text: 'Ortaktan alacak 131 Ortaklardan Alacaklar hesabında izlenmeli ve adat faizi hesaplanmalıdır.',
    related: '131',
  },
  335: {
    text: 'Personele yapılan fazla ödeme 196 Personel Avansları hesabına aktarılmalıdır.',
    related: '196',
  },
  340: { text: 'Avansı aşan satış bedeli 120 Alıcılar hesabına aktarılmalıdır.', related: '120' },
  15: {
    text: 'Stok eksiye düşemez; kaydedilmemiş alış faturalarını ve maliyet kaydını sayımla karşılaştırın.',
  },
  36: { text: 'Ödeme tahakkuku aşıyor; kaydedilmemiş tahakkuku veya mükerrer ödemeyi araştırın.' },
  60: { text: 'İade ve iskontolar 610, 611 ve 612 hesaplarında izlenmelidir.', related: '610, 611, 612' },
  7: { text: 'Gider iptallerini ve yansıtma kayıtlarını kontrol edin; yansıtma kendi hesabından yapılır.' },
};
/**
 * Closes the lookup, so a line without a matching account, group or class still gets a suggestion.
 * It names no related account.
 */
const DEFAULT_REVERSE_ADVICE = {
  text: 'Hesap ekstresi incelenerek karaktere aykırı bakiyenin kaynağı olan hatalı veya ters kayıt düzeltilmelidir.',
};

/**
 * Expects a line already known to be on the wrong side; it does not test that again.
 */
function reverseHit(line: ScanLine): RuleHit {
  // The most specific key wins. A 320 line takes its own entry, 153 falls through to group 15, and
  // 760 finds neither 760 nor 76 and lands on class 7. A null main code becomes an empty string,
  // which matches no key.
  const { text, related }: (typeof REVERSE_ADVICE)[string] =
    REVERSE_ADVICE[line.mainCode ?? ''] ??
    REVERSE_ADVICE[line.group] ??
    REVERSE_ADVICE[line.klass] ??
    DEFAULT_REVERSE_ADVICE;
  // Negating the net yields the expected side, because the balance is known to be reversed. An
  // account 120 line with a net of -5.000 is thus described as debit by character but showing a
  // credit balance. The related account is left out of the figures when the advice has none.
  return hit(
    line,
    line.mainCode === '100' ? 'KRITIK' : 'YUKSEK',
    `${label(line)} hesabı ${sideText(line.net.neg())} karakterli olduğu hâlde ${balanceOf(line)} ${sideText(line.net)} bakiye veriyor.`,
    { bakiye: balanceOf(line), ...(related && { ilgiliHesap: related }) },
    { suggestions: [text] },
  );
}

/**
 * The severity here is the rule's general level; a hit on cash account 100 overrides it with
 * KRITIK.
 */
export const TERS_BAKIYE: HesapRiskRule = {
  code: 'TERS_BAKIYE',
  name: 'Hesap karakterine aykırı (ters) bakiye',
  severity: 'YUKSEK',
  appliesTo:
    '1–7 sınıflarındaki borç veya alacak karakterli hesaplar (102 Bankalar ayrı kuralda; iki yönlü hesaplar hariç)',
  description:
    'Hesabın Tekdüzen Hesap Planı karakterine aykırı bakiye verip vermediğini denetler; örneğin 120 Alıcılar alacak, 320 Satıcılar borç veya 600 Yurt İçi Satışlar borç bakiye veriyorsa isabet eder. Kasa hesabının alacak bakiyesi kritik sayılır.',
  basis: `${THP_BASIS}. Düzenleyici (-) hesaplar ve yansıtma hesapları istisna tablosuna göre değerlendirilir.`,
  thresholdText: 'Eşik yok: karaktere aykırı her bakiye isabet eder (1 TL teknik tolerans).',
  ...structural('hesap karakteri'),
  treatment: [
    step(
      'Hesap ekstresini dönem başından itibaren inceleyin ve ters bakiyeyi oluşturan kayıtları belirleyin.',
      'muhasebe',
    ),
    step(
      'Hatalı sınıflamayı düzeltme kaydıyla doğru hesaba aktarın; karşı tarafla cari mutabakat yapın.',
      'muhasebe',
    ),
    step('Düzeltmenin beyannamelere ve mali tablolara etkisini değerlendirin.', 'musavir'),
  ],
  documents: [
    'Hesap ekstresi (muavin defter dökümü)',
    'Cari hesap mutabakat mektupları',
    'Düzeltme kaydı ve açıklaması',
  ],
  related: [LINKS.balanceSheet],
  // Lines whose character is neither debit nor credit must drop out here, because evaluate treats
  // whatever is not 'borc' as a credit account.
  scope: ({ mainCode, character }) => mainCode !== '102' && (character === 'borc' || character === 'alacak'),
  // A debit account hits on a credit balance and a credit account on a debit balance. A line on
  // its proper side yields false instead of a hit.
  evaluate: (_, lines) =>
    applied(
      hitsOf(
        lines,
        (line) => (line.character === 'borc' ? isCredit(line) : isDebit(line)) && reverseHit(line),
      ),
    ),
};

/**
 * Separate from the general rule so that 102 is not reported twice, and so that it gets ORTA
 * instead of YUKSEK.
 */
export const BANKA_ALACAK_BAKIYESI: HesapRiskRule = {
  code: 'BANKA_ALACAK_BAKIYESI',
  name: 'Banka hesabında alacak bakiyesi',
  severity: 'ORTA',
  appliesTo: '102 Bankalar',
  description:
    'Mevduat hesabının eksiye düşüp düşmediğini denetler. Alacak bakiye ya kredili mevduat kullanımını ya da işlenmemiş bir tahsilatı gösterir.',
  basis: `${THP_BASIS}: 102 ve 300 hesap açıklamaları.`,
  thresholdText: 'Eşik yok: 1 TL teknik toleransı aşan her alacak bakiye isabet eder.',
  ...structural('hesap karakteri'),
  treatment: [
    step(
      'Bakiyeyi dönem sonu banka ekstresiyle karşılaştırın ve işlenmemiş hareketleri kaydedin.',
      'muhasebe',
    ),
    step('Kredili mevduat kullanımını 300 Banka Kredileri hesabına aktarın.', 'muhasebe'),
  ],
  documents: ['Banka ekstresi', 'Kredili mevduat sözleşmesi'],
  related: [LINKS.balanceSheet],
  // Matches on the main code, so lines of 102 are taken whatever their side; evaluate does the
  // side test.
  scope: (line) => line.mainCode === '102',
  // Each line is judged alone: an overdrawn 102 line hits even if another 102 line has a larger
  // debit balance, since nothing is netted.
  evaluate: (_, lines) =>
    applied(
      lines.filter(isCredit).map((line) =>
        hit(
          line,
          'ORTA',
          `${stands(line)}; kredili mevduat kullanılmış veya bir tahsilat işlenmemiş olabilir.`,
          { bakiye: balanceOf(line), ilgiliHesap: '300' },
          {
            suggestions: ['Ekstre de eksi bakiye gösteriyorsa tutarı 300 Banka Kredileri hesabına aktarın.'],
          },
        ),
      ),
    ),
};
