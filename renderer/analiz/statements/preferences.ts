import { readStored, writeStored } from '#kit/stored.ts';

export const STATEMENT_TABS = ['bilanco', 'gelir', 'nakit', 'diger', 'spread'] as const;
export type StatementTab = (typeof STATEMENT_TABS)[number];

export interface ViewChoice {
  value: string;
  label: string;
}

/** The views of each tab that has more than one. */
export const STATEMENT_VIEWS = {
  bilanco: [
    { value: 't-bilanco', label: 'Tekdüzen (T)' },
    { value: 'rapor', label: 'Özet' },
  ],
  gelir: [
    { value: 'tekduzen-gelir', label: 'Tekdüzen (A–K)' },
    { value: 'rapor', label: 'Özet' },
  ],
  nakit: [
    { value: 'dolayli', label: 'Dolaylı yöntem' },
    { value: 'msugt', label: 'MSUGT' },
  ],
  diger: [],
  spread: [],
} as const satisfies Record<StatementTab, readonly ViewChoice[]>;

export interface StatementPrefs {
  bilanco: string;
  gelir: string;
  /** None until the user has chosen: the screen then takes the view that has the most to show. */
  nakit: string | null;
  altHesaplar: boolean;
  sifirGizle: boolean;
}

const PREFS_KEY = 'zv.analiz.mali-tablolar';

const DEFAULT_PREFS: StatementPrefs = {
  bilanco: 't-bilanco',
  gelir: 'tekduzen-gelir',
  nakit: null,
  altHesaplar: false,
  sifirGizle: true,
};

/** The wanted view when the tab offers it. */
export const pick = <Fallback extends string | null>(
  tab: StatementTab,
  wanted: unknown,
  fallback: Fallback,
): string | Fallback => {
  const views: readonly ViewChoice[] = STATEMENT_VIEWS[tab];
  return views.find(({ value }) => value === wanted)?.value ?? fallback;
};

const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null;

const flag = (value: unknown, fallback: boolean) => (typeof value === 'boolean' ? value : fallback);

/** What the user chose last, key by key. */
function readPrefs(): StatementPrefs {
  const stored = readStored<Readonly<Record<string, unknown>>>(PREFS_KEY, {}, isRecord);
  return {
    bilanco: pick('bilanco', stored.bilanco, DEFAULT_PREFS.bilanco),
    gelir: pick('gelir', stored.gelir, DEFAULT_PREFS.gelir),
    nakit: pick('nakit', stored.nakit, DEFAULT_PREFS.nakit),
    altHesaplar: flag(stored.altHesaplar, DEFAULT_PREFS.altHesaplar),
    sifirGizle: flag(stored.sifirGizle, DEFAULT_PREFS.sifirGizle),
  };
}

/** An address may name the view of the tab on which the screen opens. */
export const initialPrefs = (tab: StatementTab, addressView: unknown): StatementPrefs =>
  withView(readPrefs(), tab, addressView);

export const withView = (prefs: StatementPrefs, tab: StatementTab, view: unknown): StatementPrefs =>
  tab === 'bilanco' || tab === 'gelir' || tab === 'nakit'
    ? { ...prefs, [tab]: pick(tab, view, prefs[tab]) }
    : prefs;

export const storePrefs = (prefs: StatementPrefs): void => writeStored(PREFS_KEY, prefs);
