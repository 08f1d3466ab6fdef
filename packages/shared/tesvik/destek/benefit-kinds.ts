/*
 * Describes in one table how the amount of each kind of benefit is to be read: which bucket it
 * belongs to, whether it is itself a gain, and whether it must be paid back. Three presets hold
 * the flags that entries have in common, and an entry adds or overrides the rest. The table is
 * then indexed by code, and the last function reads that index to tell amounts whose gain is a tax
 * effect from the others.
 */
import type { BenefitKind, SummaryBucket } from './support-records.ts';

export interface BenefitKindRecord {
  code: BenefitKind;
  label: string;
  /** What a support's amount stands for. */
  amountMeaning: string;
  /**
   * In the table, `haric` goes together with a written `excludedReason`, and any other bucket with
   * null. The type doesn't enforce this, so change both together.
   */
  bucket: SummaryBucket;
  /** The amount itself is the gain, not a base or an exempt value. */
  directBenefit: boolean;
  /** Why it is in no total. */
  excludedReason: string | null;
  repayable: boolean;
}

/**
 * Entries spread a preset first, so their own fields win: the two kinds that are paid back set
 * `repayable` to true over this false. The reason is left out here, so the compiler asks each
 * entry for its own.
 */
const LISTED_APART = { bucket: 'haric', directBenefit: false, repayable: false } as const;
/**
 * Has no bucket, because direct gains are spread over several of them.
 */
const COUNTED = { directBenefit: true, excludedReason: null, repayable: false } as const;
const TAX_BASE = { bucket: 'vergi', directBenefit: false, excludedReason: null, repayable: false } as const;

export const BENEFIT_KINDS: readonly BenefitKindRecord[] = [
  {
    ...TAX_BASE,
    code: 'matrahtan_indirim',
    label: 'Matrahtan indirim',
    amountMeaning: 'Vergi matrahından düşülen tutar (tasarruf değildir).',
  },
  {
    ...TAX_BASE,
    code: 'kazanc_istisnasi',
    label: 'Kazanç istisnası',
    amountMeaning: 'Vergiden istisna edilen kazanç tutarı (tasarruf değildir).',
  },
  {
    ...COUNTED,
    code: 'stopaj_tesviki',
    label: 'Stopaj teşviki',
    bucket: 'vergi',
    amountMeaning: 'Terkin edilen ya da ödenmeyen gelir vergisi stopajı.',
  },
  {
    ...COUNTED,
    code: 'sgk_primi_destegi',
    label: 'SGK primi desteği',
    bucket: 'sgk',
    amountMeaning: 'Hazine ya da kurumca karşılanan işveren primi tutarı.',
  },
  {
    ...TAX_BASE,
    code: 'kdv_istisnasi',
    label: 'KDV istisnası',
    amountMeaning: 'İstisna kapsamındaki işlem bedeli (tasarruf değildir).',
  },
  {
    ...LISTED_APART,
    code: 'kdv_iadesi',
    label: 'KDV iadesi',
    amountMeaning: 'İade edilecek ya da edilen KDV.',
    excludedReason:
      'KDV iadesi daha önce ödenmiş verginin geri alınmasıdır; kazanç değildir ve nakit planında ayrı izlenir.',
  },
  {
    ...COUNTED,
    code: 'hibe',
    label: 'Hibe',
    bucket: 'hibe',
    amountMeaning: 'Geri ödemesiz destek tutarı.',
  },
  {
    ...LISTED_APART,
    code: 'geri_odemeli_destek',
    label: 'Geri ödemeli destek',
    amountMeaning: 'Geri ödenecek destek anaparası.',
    excludedReason:
      'Geri ödemeli destek geri ödenecek bir tutardır; hibe ya da vergi tasarrufu olarak toplanmaz.',
    repayable: true,
  },
  {
    ...COUNTED,
    code: 'faiz_kar_payi_destegi',
    label: 'Faiz / kâr payı desteği',
    bucket: 'finansman_destegi',
    amountMeaning: 'Kamunun üstlendiği faiz ya da kâr payı tutarı.',
  },
  {
    ...LISTED_APART,
    code: 'kredi',
    label: 'Kredi',
    amountMeaning: 'Kredi anaparası.',
    excludedReason: 'Kredi anaparası borçtur; hibe ya da vergi tasarrufu toplamına girmez.',
    repayable: true,
  },
  {
    ...LISTED_APART,
    code: 'teminat',
    label: 'Teminat',
    amountMeaning: 'Verilen ya da sağlanan teminat tutarı.',
    excludedReason: 'Teminat bir güvencedir, nakit fayda değildir; toplama girmez.',
  },
  {
    ...LISTED_APART,
    code: 'sermaye_yatirimi',
    label: 'Sermaye yatırımı',
    amountMeaning: 'Yatırımcının koyduğu sermaye tutarı.',
    excludedReason:
      'Yatırımcı sermayesi ortaklık payı karşılığıdır; hibe ya da vergi tasarrufu toplamına girmez.',
  },
];

/**
 * The cast is a promise that the compiler doesn't check: a new code in `BenefitKind` without an
 * entry above would be undefined here, and `countsTaxEffect` would throw on it.
 */
export const BENEFIT_KIND_BY_CODE = Object.fromEntries(
  BENEFIT_KINDS.map((kind) => [kind.code, kind]),
) as Readonly<Record<BenefitKind, BenefitKindRecord>>;

/** A reduced base, an exempt gain or value: what it brings is the tax that isn't paid, not its amount. */
export const countsTaxEffect = (code: BenefitKind): boolean => {
  // Both tests are needed: `matrahtan_indirim` and `stopaj_tesviki` share the bucket `vergi`, but
  // only the first gives true, as the second is a direct gain. `kredi` isn't direct either, yet
  // its bucket `haric` rules it out.
  const { bucket, directBenefit } = BENEFIT_KIND_BY_CODE[code];
  return bucket !== 'haric' && !directBenefit;
};
