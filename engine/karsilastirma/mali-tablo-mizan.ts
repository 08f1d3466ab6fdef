/*
 * Checks the lines of a financial statement against the trial balance. Each line is given a list
 * of account prefixes, from its own account group or from its item code, and booked adds up the
 * net balances under them with the sign the statement uses. Balance-sheet groups that have a
 * balance but no line are then added with an empty left side, so an omission shows up as well as a
 * wrong amount.
 */
import { GROUPS } from '#shared/analiz/tablolar/income/items.ts';
import { UNREFLECTED_COST_TARGETS } from '#shared/analiz/tablolar/income/unreflected-costs.ts';
import { TOTAL_ITEM_CODES } from '#shared/analiz/tablolar/item-codes.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import type { KarsilastirmaKalemi } from './compare.ts';
import { defterYok, para, type TurSonucu, turuKarsilastir } from './kind.ts';

export interface TabloKalemi {
  kalemKodu: string;
  /** Of a balance-sheet line: the two digits of its accounts. */
  hesapGrubu: string | null;
  /** The period's result, derived from open income and cost accounts. */
  sentetik: boolean;
  /** It holds costs that were spread by an estimate. */
  tahmini: boolean;
  tutarMinor: number;
  kaynak: SourceRef;
}

/**
 * The presence of yokNedeni tells the two shapes apart; it holds the reason why there is nothing
 * to compare.
 */
export type MaliTabloGirdisi =
  | { yokNedeni: string }
  | {
      satirlar: readonly TabloKalemi[];
      /**
       * While true, the open accounts of classes 6 and 7 are added to the total of liabilities and
       * equity, as the result isn't yet booked in classes 3 to 5.
       */
      donemSonucuSentetik: boolean;
      mizan: {
        /** Debit less credit of each main account; no amount stands on an account and on its sub-accounts. */
        netler: ReadonlyMap<string, number>;
        kaynak: SourceRef;
        etiket: string;
      };
      farkliMizanNotu: string | null;
    };

const ASSETS = ['1', '2'];
const LIABILITIES = ['3', '4', '5'];
const RESULT = ['6', '7'];

/** Until costs are reflected, the statement counts their own accounts where they belong. */
const openCostsOf = (itemCode: string) =>
  UNREFLECTED_COST_TARGETS.value.flatMap(({ target, prefixes }) =>
    itemCode === `GT.${target}` ? prefixes : [],
  );

/**
 * Adds each account once, even if several prefixes match it. For the prefix 32, accounts 320 with
 * -500 and 321 with -200 give -700, which booked then shows as 700.
 */
const netToplam = (netler: ReadonlyMap<string, number>, prefixes: readonly string[]): number =>
  [...netler].reduce(
    (sum, [main, net]) => (prefixes.some((prefix) => main.startsWith(prefix)) ? sum + net : sum),
    0,
  );

export function maliTabloMizanKarsilastir(girdi: MaliTabloGirdisi): TurSonucu {
  if ('yokNedeni' in girdi) return defterYok('mali_tablo_mizan', girdi.yokNedeni);
  const { satirlar, mizan, donemSonucuSentetik, farkliMizanNotu } = girdi;
  const accountsOf = new Map<string, readonly string[]>([
    ...Object.entries(GROUPS).map(([code, groups]): [string, string[]] => [
      code,
      [...groups, ...openCostsOf(code)],
    ]),
    [TOTAL_ITEM_CODES.assets, ASSETS],
    [TOTAL_ITEM_CODES.liabilitiesEquity, donemSonucuSentetik ? [...LIABILITIES, ...RESULT] : LIABILITIES],
  ]);
  /** Statements show assets as debits and all else as credits. */
  const booked = (prefixes: readonly string[]) => {
    // The first prefix alone decides the sign, so a list must not mix assets with other accounts.
    // Subtracting from 0 rather than negating keeps an empty sum from becoming -0.
    const net = netToplam(mizan.netler, prefixes);
    const label = `${mizan.kaynak.label} · ${prefixes.join(', ')}`;
    return para(ASSETS.includes(prefixes[0]?.charAt(0) ?? '') ? net : 0 - net, { ...mizan.kaynak, label });
  };

  const items = satirlar.flatMap(
    ({ kalemKodu, hesapGrubu, sentetik, tahmini, tutarMinor, kaynak }): KarsilastirmaKalemi[] => {
      // A derived result line has an account group too, but its amount comes from classes 6 and 7,
      // so it is compared with those.
      const prefixes = hesapGrubu ? (sentetik ? RESULT : [hesapGrubu]) : accountsOf.get(kalemKodu);
      // A line with no known accounts is left out, since comparing it with zero would report a
      // false difference.
      if (!prefixes) return [];
      // The suffix keeps a derived line apart from a booked one with the same item code.
      const anahtar = sentetik ? `${kalemKodu}:turetilen` : kalemKodu;
      const sol = para(tutarMinor, kaynak);
      return [
        {
          anahtar,
          etiket: kaynak.label,
          grup: anahtar,
          sol: tahmini ? { ...sol, status: 'tahmini' } : sol,
          sag: booked(prefixes),
        },
      ];
    },
  );
  // A derived line doesn't count as showing its group: a balance really booked there must still
  // turn up below.
  const shown = new Set(satirlar.flatMap(({ hesapGrubu, sentetik }) => (!sentetik && hesapGrubu) || []));
  // Accounts 120 and 121 both give group 12, which is listed once. A group whose balances cancel
  // out to 0 is left out.
  const unshown = [...new Set([...mizan.netler.keys()].map((main) => main.slice(0, 2)))]
    .filter((group) => /^[1-5]\d$/.test(group) && !shown.has(group) && netToplam(mizan.netler, [group]) !== 0)
    .map((group) => ({
      anahtar: `grup:${group}`,
      etiket: `Bilanço · ${group} grubu`,
      grup: `grup:${group}`,
      sol: null,
      sag: booked([group]),
    }));
  return turuKarsilastir('mali_tablo_mizan', {
    kalemler: [...items, ...unshown],
    kaynakEtiketi: mizan.etiket,
    notlar: farkliMizanNotu ? [farkliMizanNotu] : [],
  });
}
