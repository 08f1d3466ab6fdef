// Under which headings a staff list has gross wages.

const named = (headings: string): readonly string[] => headings.trim().split(/,\s+/);

/** Beside the wage of before a raise. */
export const RAISED = ['yeni', 'zamli', 'guncel'].flatMap((word) =>
  ['brut ucret', 'brut maas', 'brut', 'ucret', 'maas'].map((wage) => `${word} ${wage}`),
);

/** The surest headings first. */
const HEADINGS = {
  total: named(`
    brut toplam, toplam brut, toplam brut ucret, brut ucret toplam, toplam brut kazanc, brut kazanc toplam,
    toplam kazanc, kazanc toplam, toplam brut hak edilen, toplam hak edilen, hak edilen toplam,
    toplam ucret, ucret toplam, toplam tahakkuk, tahakkuk toplam, odenecek brut, odenecek brut ucret,
    odenecek brut tutar`),
  earned: named(`
    hak edilen brut ucret, hak edilen brut, brut hak edilen, hak edilen ucret, hak edilen ucret tutar,
    hak edilen, normal kazanc, normal ucret, normal calisma, normal calisma ucret, normal calisma tutar,
    normal mesai, normal mesai tutar, calisma gun ucret, calisma ucret, donem ucret`),
  wage: [
    ...RAISED,
    ...named(`
    brut ucret, brut maas, brut, brut tutar, brut kazanc, brut ucret tutar, brut maas tutar, ucret, maas,
    ucret tutar, maas tutar`),
  ],
};
export type Kind = keyof typeof HEADINGS;
export const KINDS = Object.keys(HEADINGS) as Kind[];

/** What somebody agreed to for a whole month: what he was paid holds it. */
export const AGREED = /^(sozlesme|anlasma|temel|kok|ana|esas|baz|taban|kadro|sabit)\b.*\b(ucret|maas)$/;

export const kindOfGross = (heading: string): Kind | undefined =>
  KINDS.find((kind) => HEADINGS[kind].includes(heading));

export const isGrossHeading = (heading: string): boolean => kindOfGross(heading) !== undefined;

/** The columns under such headings, the surest first. */
export const namedGross = (headings: readonly string[]): GrossColumn[] =>
  KINDS.flatMap((kind) =>
    HEADINGS[kind].flatMap((name) =>
      headings.flatMap((heading, column) => (heading === name ? [{ column, kind }] : [])),
    ),
  );

export interface GrossColumn {
  column: number;
  kind: Kind;
}
