/*
 * Holds the program's texts and labels against the menu as it is defined. Two tests search the
 * sources with git grep for menu paths such as "A > B" and for named screens, and compare what
 * they find with the titles of routes, groups and sections. The others check aliases, summary
 * labels and module titles directly. The failing entries are collected into lists, so one run
 * shows them together.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { MODULE_LABELS } from '#shared/access/modules.ts';
import { SUMMARY_SCREENS } from '#shared/ozet/screens.ts';
import { ozetScreenLabel } from '../../analiz/genel-ozet/ozet/screen-label.ts';
import { ROUTE_ALIASES } from '../routes/aliases.ts';
import { MODULES } from '../routes/modules.ts';
import { findRoute, ROUTES } from '../routes/registry.ts';
import { NAV_GROUPS, navGroup } from './places.ts';

/**
 * Pathspecs relative to the working directory, so the tests have to run where these folders lie.
 * The last one leaves out test files, this one included, whose patterns and examples would
 * otherwise be found.
 */
const ROOMS = ['packages', 'engine', 'main', 'workers', 'renderer', 'shell', ':!*.test.*'];

/**
 * Group title to the titles one step below it, screens and sections alike.
 */
const UNDER_GROUP = new Map(
  NAV_GROUPS.map(({ id, title, sections = [] }) => [
    title,
    [...ROUTES.filter(({ navGroupId }) => navGroupId === id), ...sections].map((place) => place.title),
  ]),
);
const TITLES = [...UNDER_GROUP].flatMap(([group, titles]) => [group, ...titles]);

/** A name, not a comparison in the code. */
const isName = (text: string) => /^\p{Lu}\p{Ll}+(?![\p{L}(]|\.\p{L})/u.test(text);

/** The step from one name of "A > B > C" to the next, when the menu has no such place. */
function isLost(from: string, to: string, first: boolean): boolean {
  // The longest title wins, so a short title that is merely the tail of a longer one isn't taken
  // for the heading. With no title at the end, the first step is lost, while a later one passes.
  const heading = TITLES.filter((title) => from.endsWith(title)).sort((a, b) => b.length - a.length)[0];
  if (!heading) return first;
  // Only groups have an entry. Below a screen or a section the next name, perhaps a tab, isn't
  // checked.
  const titles = UNDER_GROUP.get(heading);
  return titles !== undefined && !titles.some((title) => to.startsWith(title));
}

/**
 * Git searches tracked files and leaves out their names (-h). It exits with an error when nothing
 * matches, which makes execFileSync throw and the test fail.
 */
const linesWith = (pattern: string) =>
  execFileSync('git', ['grep', '-hE', pattern, '--', ...ROOMS], { encoding: 'utf8', maxBuffer: 1e8 }).split(
    '\n',
  );

test('wherever a text sends its reader through the menu, he finds the place', () => {
  const lost = linesWith(' (>|›|&gt;) ').flatMap((line) => {
    // The split also swallows quotes and asterisks around the sign: "Analiz" > "Genel Özet" gives
    // a first part ending in Analiz and a second starting with Genel.
    const names = line.split(/["“”*]* (?:>|›|&gt;) ["“”*]*/);
    return names
      .slice(1)
      .filter((to, index) => {
        // The slice moved the list by one, so index points at the name before: in "A > B > C", B
        // has index 0 and names[0] is A.
        const from = names[index] ?? '';
        return /\p{L}$/u.test(from) && isName(to) && isLost(from, to, index === 0);
      })
      .map((to) => `${line.trim().slice(0, 200)} → ${to.slice(0, 40)}`);
  });
  expect(lost).toEqual([]);
});

/** "Risk Kuralları ekranında": the names before the word. */
const NAMED_SCREEN =
  /((?:[\p{Lu}\d][\p{L}\d'’-]*,? (?:(?:ve|ile|\/) )?)+)ekranın(?:da|dan|a|daki)(?!\p{L})/gu;
/**
 * Accepted as screen names besides the titles in ROUTES.
 */
const OUTSIDE_THE_MENU = ['Giriş', 'Kilit'];

test('a screen is called by its title', () => {
  const known = [...ROUTES.map(({ title }) => title), ...OUTSIDE_THE_MENU];
  // The pattern may catch a capitalised word before the title, or just the title's last words, so
  // either text may end with the other.
  const unknown = linesWith('ekranın(da|a)').flatMap((line) =>
    [...line.matchAll(NAMED_SCREEN)]
      .map(([text, names = '']) => [text, names.trim()] as const)
      .filter(([, names]) => !known.some((title) => names.endsWith(title) || title.endsWith(names)))
      .map(([text]) => text),
  );
  expect(unknown).toEqual([]);
});

test('each former name in the search leads to a screen', () => {
  // The keys are paths; one that findRoute doesn't know is listed.
  expect(Object.keys(ROUTE_ALIASES).filter((path) => !findRoute(path))).toEqual([]);
});

test('a summary names the place of each of its screens', () => {
  expect(ozetScreenLabel('degerlendirme')).toBe('Analiz > Genel Özet > Değerlendirme');
  expect(SUMMARY_SCREENS.filter((key) => !ozetScreenLabel(key))).toEqual([]);
});

test('a module is called as the heading that it fills', () => {
  for (const id of ['analiz', 'banka', 'nakit', 'tesvik', 'rapor', 'yonetim'] as const) {
    const module = MODULES.find((candidate) => candidate.id === id);
    // A module missing from MODULES has no title, so it fails here too.
    expect([module?.title, navGroup(module?.group ?? '').title]).toEqual([
      MODULE_LABELS[id],
      MODULE_LABELS[id],
    ]);
  }
});
