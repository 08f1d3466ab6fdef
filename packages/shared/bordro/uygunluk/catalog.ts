// Who may use which incentive: each incentive's validity, hire window and duration, and whom its conditions concern.
import { defined } from '../../money/defined.ts';
import { formatDateTR } from '../../text/dates.ts';
import { NOT_ABROAD, NOT_PENSIONER, SGK_INCENTIVES } from '../tesvik/incentives.ts';

/**
 * Goes into the verification note of every definition by way of ON_THE_LIST, so a change here
 * alters all those texts.
 */
export const SGK_LIST_CHECKED_ON = '2026-10-28';
export const SGK_LIST_URL = 'https://www.sgk.gov.tr';

export const AVERAGE_SCALE = defined(
  100,
  'Veri biçimi: ortalama sigortalı sayısı iki ondalık haneli olarak yüzle çarpılmış tam sayı saklanır (ör. 10,50 → 1050).',
  SGK_LIST_CHECKED_ON,
);

export const INCENTIVE_GROUPS = ['puan', 'alternatif', 'mahsup', 'ayri'] as const;
export type AutoRule = 'iseGirisPenceresi' | 'yasUstu' | 'engelli' | 'cokTehlikeli';
/** Against which average an added employee is counted. */
export type AdditionalBasis = 'son6ay' | 'oncekiYil';

/**
 * One incentive with its rules as data. All positions count from 0 and point into `conditions`, so
 * they have to be changed together with that list.
 */
export interface EligibilityDefinition {
  key: string;
  bildirgeKodu: string | null;
  kanun: string;
  name: string;
  group: (typeof INCENTIVE_GROUPS)[number];
  validFrom: string;
  validTo: string | null;
  /**
   * `to` is the last day that still counts, while `fromExclusive` decides whether the first day
   * does. A null bound is open.
   */
  hireWindow: { from: string | null; fromExclusive: boolean; to: string | null } | null;
  minAgeExclusive: number | null;
  durationMonths: number | null;
  durationKind: 'suresiz' | 'sabit' | 'degisken';
  /** The entitled months begin with that of the hire, whether they are used or not. */
  termFromHire: boolean;
  /** Whoever comes back has only the months that his earlier employment left (4447 geç. 10). */
  oncePerPerson: boolean;
  additionalBasis: AdditionalBasis | null;
  // Positions in `conditions`. What is in none of these concerns the workplace.
  employeeConditions: readonly number[];
  /**
   * Which conditions are answered from records instead of by a user. This doesn't settle whom a
   * condition concerns: an automatic one about the employee has to be in employeeConditions as
   * well, as position 0 of 14857 is.
   */
  autoConditions: Readonly<Record<number, AutoRule>>;
  infoConditions: readonly number[];
  /** Met by a place in the quota of added employees. */
  slotCondition: number | null;
  /** Conditions of other incentives: whoever is known not to meet one has nothing that could be reduced. */
  exceptions: readonly string[];
  verification: 'eslesti' | 'resmi-teyit-bekliyor';
  verificationNote: string;
  detayDogrulandi: boolean;
  birlikteUygulamaDogrulandi: boolean;
  conditions: readonly string[];
  /** What may keep the support below the amount that is shown. */
  limit: string | null;
  /** What there was before `validFrom`. */
  earlier: string | null;
}

/**
 * What holds for an incentive unless it says otherwise. It is spread first wherever it is used, so
 * that later fields replace it.
 */
const NO_RULES = {
  validTo: null,
  hireWindow: null,
  minAgeExclusive: null,
  durationMonths: null,
  durationKind: 'suresiz',
  termFromHire: false,
  oncePerPerson: false,
  additionalBasis: null,
  employeeConditions: [],
  autoConditions: {},
  infoConditions: [],
  slotCondition: null,
  exceptions: [],
  birlikteUygulamaDogrulandi: false,
  limit: null,
  earlier: null,
} as const;

/**
 * What has to be given for each incentive. The rest comes from the shared SGK list or from
 * NO_RULES, and a seed names only what differs.
 */
type Seed = Pick<EligibilityDefinition, 'key' | 'group' | 'validFrom'> & Partial<EligibilityDefinition>;

/**
 * For incentives whose first condition is the hire window, since position 0 is made automatic.
 * Hires on `from` itself are excluded although the validity starts that day. A seed that sets
 * autoConditions after spreading this replaces them all, as the spread doesn't merge.
 */
const hiredAfter = (from: string) =>
  ({
    validFrom: from,
    hireWindow: { from, fromExclusive: true, to: null },
    autoConditions: { 0: 'iseGirisPenceresi' },
  }) as const;

/**
 * The positions refer to the conditions that SGK_INCENTIVES holds under the same key. A condition
 * inserted there shifts all that follow, and the numbers here have to move with it. For 06111,
 * position 3 is the quota's, 0 and 1 are automatic, and 4 becomes the criterion "06111#5".
 */
const SEEDS: readonly Seed[] = [
  {
    key: '05510',
    group: 'puan',
    validFrom: '2008-10-01',
    infoConditions: [5],
    exceptions: [NOT_PENSIONER, NOT_ABROAD],
  },
  {
    key: '06486',
    group: 'alternatif',
    validFrom: '2013-06-01',
    employeeConditions: [1, 5],
    detayDogrulandi: false,
  },
  {
    key: '06111',
    group: 'alternatif',
    validFrom: '2011-03-01',
    hireWindow: { from: '2011-03-01', fromExclusive: false, to: '2026-12-31' },
    minAgeExclusive: 18,
    durationKind: 'degisken',
    termFromHire: true,
    oncePerPerson: true,
    additionalBasis: 'son6ay',
    employeeConditions: [0, 1, 2, 4, 9, 10],
    autoConditions: { 0: 'iseGirisPenceresi', 1: 'yasUstu' },
    slotCondition: 3,
  },
  {
    key: '14857',
    group: 'alternatif',
    validFrom: '2008-07-01',
    employeeConditions: [0],
    autoConditions: { 0: 'engelli' },
  },
  {
    key: '05746',
    group: 'alternatif',
    validFrom: '2008-04-01',
    validTo: '2028-12-31',
    employeeConditions: [0, 1, 2],
  },
  {
    key: '15921',
    group: 'alternatif',
    ...hiredAfter('2009-10-01'),
    durationKind: 'degisken',
    termFromHire: true,
    additionalBasis: 'son6ay',
    employeeConditions: [0, 1, 2, 4],
    slotCondition: 3,
  },
  {
    key: '02828',
    group: 'alternatif',
    ...hiredAfter('2014-02-19'),
    durationKind: 'sabit',
    durationMonths: 60,
    employeeConditions: [0, 1],
  },
  {
    key: '03294',
    group: 'alternatif',
    ...hiredAfter('2016-04-26'),
    durationKind: 'sabit',
    durationMonths: 12,
    additionalBasis: 'oncekiYil',
    employeeConditions: [0, 1, 2, 6],
    slotCondition: 3,
  },
  {
    key: '55225',
    group: 'alternatif',
    validFrom: '2004-08-01',
    durationKind: 'degisken',
    infoConditions: [3],
  },
  {
    key: '55225-isletme',
    group: 'alternatif',
    validFrom: '2004-08-01',
    durationKind: 'degisken',
    infoConditions: [3],
  },
  {
    key: '25510',
    group: 'alternatif',
    validFrom: '2009-10-01',
    durationKind: 'degisken',
    infoConditions: [5],
    employeeConditions: [7, 8],
  },
  {
    key: 'asgari-ucret-destegi',
    group: 'mahsup',
    validFrom: '2026-01-01',
    validTo: '2026-12-31',
    employeeConditions: [0],
    infoConditions: [1, 4],
    limit:
      'Yalnız 2025’in aynı ayında günlük 1.300 TL’ye kadar (toplu iş sözleşmesi varsa 2.600 TL’ye kadar) kazançla bildirilen gün sayısı kadar gün desteklenir.',
    earlier:
      'Önceki yılların asgari ücret desteği ayrı düzenlemelerdedir (2025 için 5510 geçici md. 109); bu ekran onları değerlendirmez.',
  },
  {
    key: 'turizm-ucret-destegi',
    group: 'mahsup',
    validFrom: '2026-05-01',
    validTo: '2026-12-31',
    employeeConditions: [2, 9, 10, 11],
    infoConditions: [3, 4],
    detayDogrulandi: false,
  },
  {
    key: 'cok-tehlikeli-issizlik',
    group: 'alternatif',
    validFrom: '2019-01-01',
    durationKind: 'sabit',
    durationMonths: 36,
    autoConditions: { 0: 'cokTehlikeli' },
    // Neither has an unemployment premium.
    exceptions: [NOT_PENSIONER, NOT_ABROAD],
  },
];

const ON_THE_LIST = `SGK güncel teşvik listesinde (${formatDateTR(SGK_LIST_CHECKED_ON)})`;
const LISTED_NOTE = `${ON_THE_LIST} ad, kanun ve madde ile yürürlük tarihi eşleşti; şart metni, oran ve süre ayrıntıları yerel katalog kaynaklıdır.`;

/**
 * Joins a seed with the entry of the same key in SGK_INCENTIVES, which supplies code, legal basis,
 * name and conditions.
 */
function fromSeed(seed: Seed): EligibilityDefinition {
  const base = SGK_INCENTIVES.find(({ key }) => key === seed.key);
  // The seeds are converted while the module loads, so a key without an entry stops the program at
  // its start and not at the first use of the incentive.
  if (!base) throw new Error(`SGK teşvik kataloğunda ${seed.key} anahtarı yok.`);
  const { sgkCode: bildirgeKodu, legalBasis: kanun, name, conditions } = base;
  // The order decides: defaults, then the shared entry, then the seed. That is how 06486 can set
  // detayDogrulandi to false against the true just above it.
  return {
    ...NO_RULES,
    bildirgeKodu,
    kanun,
    name,
    conditions,
    verification: 'eslesti',
    verificationNote: LISTED_NOTE,
    detayDogrulandi: true,
    ...seed,
  };
}

/**
 * For incentives whose conditions aren't confirmed. With no conditions they yield no criteria, so
 * there is nothing to ask about them.
 */
const UNCONFIRMED = {
  ...NO_RULES,
  bildirgeKodu: null,
  group: 'ayri',
  verification: 'resmi-teyit-bekliyor',
  detayDogrulandi: false,
  conditions: [],
} as const;

/**
 * Written out in full because they don't go through fromSeed, and so they need no entry in
 * SGK_INCENTIVES.
 */
const PENDING: readonly EligibilityDefinition[] = [
  {
    ...UNCONFIRMED,
    key: 'bagkur-5-puan',
    kanun: '5510 md. 81/1-(j)',
    name: '4/b (Bağ-Kur) sigortalılar için 5 puanlık prim indirimi',
    validFrom: '2016-10-01',
    verificationNote: `${ON_THE_LIST} adı ve yürürlük tarihi görüldü; bildirge kodu, şartları ve oranı doğrulanamadığı için hesap yapılmaz. SGK mevzuat ve genelgesinden teyit edin.`,
  },
  {
    ...UNCONFIRMED,
    key: 'isg-hizmet-destegi',
    kanun: '6331 md. 7',
    name: 'İş sağlığı ve güvenliği hizmetlerinin desteklenmesi',
    validFrom: '2014-01-01',
    verificationNote: `${ON_THE_LIST} adı ve yürürlük tarihi görüldü; destek şartları ve tutarı bu programda doğrulanamadığı için hesap yapılmaz. Resmî kaynaktan teyit edin.`,
  },
];

/**
 * Has to stand above CRITERIA, which is built from it while the module loads.
 */
export const ELIGIBILITY_DEFINITIONS: readonly EligibilityDefinition[] = [...SEEDS.map(fromSeed), ...PENDING];

export const eligibilityDefinition = (key: string): EligibilityDefinition | undefined =>
  ELIGIBILITY_DEFINITIONS.find((definition) => definition.key === key);

/** A key that the catalogue no longer holds stands for itself. */
export const incentiveName = (key: string): string => eligibilityDefinition(key)?.name ?? key;

/**
 * One condition that needs an answer. Stored answers refer to it by its id, and the id follows
 * from the position: if a condition is put before others, an old answer is read as one to a
 * different text.
 */
export interface Criterion {
  /** "06111#1": the condition's position from 1. */
  id: string;
  incentiveKey: string;
  text: string;
  scope: 'isyeri' | 'calisan';
  auto: AutoRule | null;
}

/**
 * Built once, for all incentives. An incentive with no conditions has an empty list here.
 */
const CRITERIA: ReadonlyMap<string, readonly Criterion[]> = new Map(
  ELIGIBILITY_DEFINITIONS.map(
    ({ key, conditions, infoConditions, slotCondition, employeeConditions, autoConditions }) => [
      key,
      conditions.flatMap((text, position): Criterion[] => {
        // Positions that are left out still count, so the ids have gaps: for 06111 "#3" is
        // followed by "#5". A slotCondition of null equals no position and leaves out nothing.
        if (infoConditions.includes(position) || position === slotCondition) return [];
        // The workplace is the default, so an employee's condition that is missing from
        // employeeConditions would be looked up among the workplace's answers.
        const scope = employeeConditions.includes(position) ? 'calisan' : 'isyeri';
        return [
          {
            id: `${key}#${position + 1}`,
            incentiveKey: key,
            text,
            scope,
            auto: autoConditions[position] ?? null,
          },
        ];
      }),
    ],
  ),
);

/**
 * Takes anything with a key. An unknown key gives an empty list, the same as an incentive without
 * conditions, so the result can't tell the two apart.
 */
export const criteriaOf = ({ key }: { key: string }): readonly Criterion[] => CRITERIA.get(key) ?? [];

/**
 * The key is part of each id, so conditions with the same wording under different incentives stay
 * separate entries.
 */
const BY_ID = new Map([...CRITERIA.values()].flat().map((criterion) => [criterion.id, criterion]));

/**
 * Undefined for an id that the catalogue doesn't have, as also for the positions left out above.
 * Callers have to reckon with that when they look up stored answers.
 */
export const findCriterion = (id: string): Criterion | undefined => BY_ID.get(id);
