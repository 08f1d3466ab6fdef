/*
 * Holds the built-in mappings against the program's own lists in both directions. The first test
 * starts from the mappings and looks for targets that do not exist; the second starts from the
 * values, items and calculators and looks for those without a mapping. The third reads decision
 * numbers out of the basis texts and expects a mapping for each.
 */
import { expect, test } from 'vitest';
import { PATH_OF_KIND } from '#shared/bordro/kinds.ts';
import { kodEslesir } from '#shared/mevzuat/esleme/esleme.ts';
import { ESLEME_TOHUMU } from '#shared/mevzuat/esleme/tohum.ts';
import { SEED_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { USER_ENTERED_PARAMETERS } from '#shared/parametre/seeds/user-entered.ts';
import { KALEM_TANIMI } from '#shared/uyum/teblig49/items.ts';
import { toolPath } from '#shared/vergi/paths.ts';
import { VERGI_ARACLARI } from '#shared/vergi/tools.ts';
import { hasScreen } from '../../app/routes/registry.ts';

/**
 * The Set matters because a code may occur once for each period of validity.
 */
const CODES = [
  ...new Set([
    ...SEED_PARAMETERS.parametreler.map(({ code }) => code),
    ...Object.keys(USER_ENTERED_PARAMETERS),
  ]),
];
const TARGETS = ESLEME_TOHUMU.eslemeler.flatMap(({ hedefler }) => hedefler);
const codesOf = (kind: string) => TARGETS.filter(({ tur }) => tur === kind).map(({ kod }) => kod);

test('every target of the built-in mappings exists', () => {
  // A parameter target is compared through kodEslesir, not by equality, and needs at least one
  // matching code. Kinds other than 'parametre' and 'teblig49' are taken as paths of screens.
  const missing = TARGETS.filter(({ tur, kod }) => {
    if (tur === 'parametre') return !CODES.some((code) => kodEslesir(kod, code));
    return tur === 'teblig49' ? !KALEM_TANIMI.has(kod) : !hasScreen(kod);
  });
  // Comparing with an empty list makes a failure print the missing targets.
  expect(missing).toEqual([]);
});

/** They rest on no text with a number of its own: the program's methods, statistics, instructions and announcements. */
const WITHOUT_ARTICLE = /^(?:DENETIM_(?!IZAH_|UYUM_)|DD_|TUFE_YILLIK|GIRISIM_ROZET_)/;

test('every legal value, item and calculator is mapped to the articles that govern it', () => {
  const prefixes = codesOf('parametre');
  expect(
    CODES.filter((code) => !WITHOUT_ARTICLE.test(code) && !prefixes.some((kod) => kodEslesir(kod, code))),
  ).toEqual([]);
  expect([...KALEM_TANIMI.keys()].filter((id) => !codesOf('teblig49').includes(id))).toEqual([]);
  const calculators = [...VERGI_ARACLARI.map(toolPath), ...Object.values(PATH_OF_KIND)];
  expect(calculators.filter((path) => !codesOf('hesaplayici').includes(path))).toEqual([]);
});

test('a decision is mapped to each value whose latest basis names it', () => {
  // Sorted from oldest to newest, so that for a repeated code the Map keeps the basis written
  // last, the latest one.
  const latest = new Map(
    SEED_PARAMETERS.parametreler
      .toSorted((a, b) => a.validFrom.localeCompare(b.validFrom))
      .map(({ code, basis }) => [code, basis]),
  );
  // Takes a number only where " sayılı" follows: "2020/123 sayılı" yields "2020/123", a bare
  // "2020/123" nothing. The number must equal belgeNo, and a target of that same mapping must
  // cover the code.
  const missing = [...latest].flatMap(([code, basis]) =>
    [...basis.matchAll(/\b\d{2,4}\/\d+(?= sayılı)/g)].flatMap(([no]) =>
      ESLEME_TOHUMU.eslemeler.some(
        ({ belgeNo, hedefler }) => belgeNo === no && hedefler.some(({ kod }) => kodEslesir(kod, code)),
      )
        ? []
        : `${no} ${code}`,
    ),
  );
  expect(missing).toEqual([]);
});
