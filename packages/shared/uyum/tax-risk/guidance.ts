/*
 * Gives the follow-up steps and the supporting documents for each tax risk signal. The record is
 * declared with plain string keys and Partial, so a code read from storage can be looked up
 * without a cast, and the result may be undefined. The satisfies clause at the end checks the
 * literal more strictly: every TaxRiskCode needs an entry, and an unknown key is an error. Both
 * are needed, as the declared type alone would let a missing signal through.
 */
import type { TaxRiskCode } from '../applicability/rows/trial-balance-risks.ts';

/**
 * Both lists are required and readonly, since the same objects are handed to every reader. Entries
 * hold between one and three items in each list, so a display must cope with a single one.
 */
interface Guidance {
  /**
   * The order carries meaning: under SERMAYE_KAYBI the loss ratio is confirmed first, and the
   * general assembly is called after that if a threshold is passed. Add a step where it belongs in
   * the sequence, not simply at the end.
   */
  steps: readonly string[];
  /**
   * Unlike the steps, these are short names of papers, not instructions. Several name account
   * numbers, so a change in the accounts that a signal covers must be carried over here.
   */
  documents: readonly string[];
}

/** What to do about a signal, and what to keep ready for an inspector. */
export const TAX_RISK_GUIDANCE: Readonly<Partial<Record<string, Guidance>>> = {
  ORTAKLARDAN_ALACAKLAR: {
    steps: [
      'Ortak cari hesabının günlük bakiyesinden adat faizini hesaplayın.',
      'Faizi KDV ile fatura edin ve bakiyeyi kapatacak planı yazın.',
    ],
    documents: ['131 ve 231 muavini', 'Adat tablosu', 'Faiz faturası'],
  },
  ORTULU_SERMAYE: {
    steps: [
      'İlişkili borcun dönem içindeki en yüksek bakiyesini bulun.',
      'Aşan kısmın faizini ve kur farkını KKEG olarak ayırın.',
      'Faiz, dönemin son günü dağıtılmış kâr payı sayılır: vergi kesintisi gerekip gerekmediğini kontrol edin (KVK md. 12/7).',
    ],
    documents: ['331–333 ve 431–433 muavinleri', 'Dönem başı bilançosu', 'Borç sözleşmeleri'],
  },
  FINANSMAN_GIDER_KISITI: {
    steps: [
      'Finansman giderlerini ve borçlardan doğan kur farklarını ayırın.',
      'Kısıtlamaya giren tutarı beyannamede KKEG olarak gösterin.',
    ],
    documents: ['66, 78 ve 656 muavinleri', 'Kredi sözleşmeleri', 'Kısıtlama hesap tablosu'],
  },
  DEVREDEN_KDV: {
    steps: [
      'Devreden KDV’yi stok, yatırım ve iade hakkı doğuran işlemlerle açıklayın.',
      'Yüksek tutarlı alış faturalarının ödeme ve sevk belgelerini kontrol edin.',
    ],
    documents: ['KDV beyannameleri', 'İndirilecek KDV listesi', 'Stok sayım tutanağı'],
  },
  ZARAR_BEYANI: {
    steps: [
      'Zararı maliyet, kur ve faiz etkilerine ayırın.',
      'Zararın hangi kaynakla finanse edildiğini gösterin.',
    ],
    documents: ['Karşılaştırmalı gelir tablosu', 'Maliyet dökümü'],
  },
  SERMAYE_KAYBI: {
    steps: [
      'Kayıp oranını son bilançoyla doğrulayın.',
      'Eşik aşıldıysa genel kurulu toplayıp önlemleri karara bağlayın.',
    ],
    documents: ['Son bilanço', 'Yönetim organı ve genel kurul kararları'],
  },
  SIPARIS_AVANSLARI: {
    steps: [
      'Avansları müşteri ve tarihe göre yaşlandırın.',
      'Teslimi yapılmış işlerin faturasını ve gelir kaydını tamamlayın.',
    ],
    documents: ['340 muavini', 'Sipariş sözleşmeleri', 'Sevk irsaliyeleri'],
  },
  SUPHELI_ALACAKLAR: {
    steps: [
      'Her alacağın dava veya icra safhasında olduğunu doğrulayın; kanuni sınırı aşmayan küçük alacakta protesto veya birden fazla yazılı istem yeterlidir (VUK md. 323/2).',
      'Teminatlı kısma karşılık ayrılmadığını kontrol edin.',
    ],
    documents: [
      '128 ve 129 muavini',
      'Dava ve icra dosyaları',
      'Küçük alacakların protesto ve ihtar yazıları',
    ],
  },
  KARLILIK_GOSTERGESI: {
    steps: ['Kârlılığı önceki yıllarla ve sektörle karşılaştırıp sapmayı açıklayın.'],
    documents: ['Karşılaştırmalı gelir tablosu'],
  },
  BANKA_MUTABAKATI: {
    steps: [
      'Her banka hesabının dönem sonu bakiyesini ekstreyle karşılaştırın.',
      'Farkları düzeltme kaydıyla kapatın.',
    ],
    documents: ['Banka ekstreleri', 'Mutabakat mektupları', '102 muavini'],
  },
} satisfies Record<TaxRiskCode, Guidance>;
