/*
 * Checks how the sidebar is built, thinned and marked, using two small made-up modules against the
 * real menu groups. The fixtures run through buildNavGroups, and its result goes on to
 * applyMenuPreset and activeNavPath; listMenuPlaces is given the modules themselves. The tables at
 * the start and end try the placement of old sections and the ordering of entries on their own.
 */
import { FileText } from 'lucide-react';
import { expect, test } from 'vitest';
import type { SessionUser } from '#shared/access/session-user.ts';
import { parseMenuOverrides } from '#shared/yonetim/interface/menu.ts';
import type { ModuleDefinition, RouteDefinition } from '../routes/definitions.ts';
import { menuAvailability } from './availability.ts';
import { activeNavPath, applyMenuPreset, buildNavGroups, listMenuPlaces } from './nav-groups.ts';
import { placeAfterTargets } from './place-after.ts';
import { navSectionTitle, resolvePlacement } from './places.ts';

const component = () => null;
/**
 * The path doubles as title. Since more is spread last, passing component: undefined removes the
 * stub, which makes a screen count as not yet built.
 */
const route = (path: string, more: Partial<RouteDefinition> = {}): RouteDefinition => ({
  path,
  title: path,
  component,
  ...more,
});
const moduleOf = (
  id: ModuleDefinition['id'],
  group: string,
  routes: RouteDefinition[],
): ModuleDefinition => ({
  id,
  title: id,
  group,
  order: 1,
  icon: FileText,
  helpTopics: [],
  reports: [],
  routes,
});

/**
 * Of the six uyum routes four reach the sidebar: the hidden one and the redirect are filtered out.
 * The path /uyum/kontrol/a shares its folder with the hidden screen, which the test of the marked
 * item needs.
 */
const modules = [
  moduleOf('uyum', 'risk-uyum', [
    route('/uyum/denetim-riski', { section: 'denetim-riski', permission: 'history' }),
    route('/uyum/kontroller', { section: 'kontroller' }),
    route('/uyum/kontrol/a', { section: 'kontroller' }),
    route('/uyum/kontrol/gizli', { section: 'kontroller', hidden: true }),
    route('/uyum/genel'),
    route('/uyum/eski', { redirect: { to: '/uyum/genel' } }),
  ]),
  moduleOf('banka', 'banka', [route('/banka/bankalar'), route('/banka/yeni', { component: undefined })]),
];

/**
 * Has neither the history permission nor the role sahip, so one uyum screen is locked, and lacks
 * the banka module altogether.
 */
const viewer: SessionUser = {
  id: 'u',
  username: 'u',
  displayName: 'U',
  role: 'izleyici',
  permissions: ['read'],
  allCompanies: true,
  companyIds: [],
  modules: ['uyum'],
  mustChangePassword: false,
  previousLoginAt: null,
};
/**
 * A null user switches on every module and locks nothing; a null menu closes nothing.
 */
const everything = { user: null, includeDevOnly: false, menu: null };
const pathsOf = (items: readonly { path: string }[] | undefined) => items?.map(({ path }) => path);

// An unknown section falls back by group: under uyum to kontroller, under analiz to the group
// without a section.
test.each([
  ['uyum', 'vergi', { group: 'mevzuat', section: 'hesaplayicilar' }],
  ['uyum', 'bilinmeyen', { group: 'risk-uyum', section: 'kontroller' }],
  ['analizler', undefined, { group: 'analiz' }],
  ['analiz', 'oranlar', { group: 'analiz', section: 'oranlar' }],
  ['analiz', 'bilinmeyen', { group: 'analiz' }],
])('a screen of %s / %s stands at its place of today', (group, section, place) => {
  expect(resolvePlacement(group, section)).toEqual(place);
});

test('a dropped section has no title', () => {
  expect(navSectionTitle('yardim')).toBeNull();
  expect(navSectionTitle('analiz', 'yok')).toBeNull();
  expect(navSectionTitle('uyum', 'bordro')).toBe('Bordro ve SGK');
});

test('loose screens come first, then the sections in their own order', () => {
  const [uyum, banka] = buildNavGroups(modules, everything);
  // /uyum/genel is declared after the section screens yet comes first, because buildGroup puts
  // items without a section in front.
  expect(pathsOf(uyum?.items)).toEqual([
    '/uyum/genel',
    '/uyum/denetim-riski',
    '/uyum/kontroller',
    '/uyum/kontrol/a',
  ]);
  // A group defined without sections gets no such key at all, not one set to undefined.
  expect(banka).not.toHaveProperty('sections');
  expect(banka?.items.map(({ soon }) => soon)).toEqual([false, true]);
});

test('a user sees the modules that are switched on, and why a screen is locked', () => {
  const groups = buildNavGroups(modules, { ...everything, user: viewer });
  expect(groups.map(({ id }) => id)).toEqual(['risk-uyum']);
  const locked = groups[0]?.items.filter(({ lockedReason }) => lockedReason);
  expect(locked).toMatchObject([
    { path: '/uyum/denetim-riski', lockedReason: 'Bu ekran için yetkiniz yok.' },
  ]);
});

test('closed places leave the sidebar but are still counted for reopening', () => {
  const menu = menuAvailability(
    parseMenuOverrides({ groups: { banka: false }, sections: { 'risk-uyum/kontroller': false } }),
  );
  const groups = buildNavGroups(modules, { ...everything, menu });
  // The whole list is compared, so this also shows that a group left without entries disappears.
  expect(groups.map(({ items }) => pathsOf(items))).toEqual([['/uyum/genel', '/uyum/denetim-riski']]);

  // Counting ignores the closed places, because listMenuPlaces builds its groups with a null menu.
  // Headings come from the fixed groups, so nakit is listed with 0 although no module here fills
  // it.
  const places = listMenuPlaces(modules, everything);
  expect(places.find(({ id }) => id === 'banka')).toMatchObject({
    screenCount: 2,
    screens: ['/banka/bankalar', '/banka/yeni'],
  });
  expect(places.find(({ id }) => id === 'nakit')).toMatchObject({ screenCount: 0 });
});

test('screens of a module that is off for the user are counted, and the module is named', () => {
  const missing = listMenuPlaces(modules, { ...everything, user: viewer })
    .filter(({ screenCount }) => screenCount > 0)
    .map(({ id, missingModules }) => [id, missingModules]);
  // Screens are counted without regard to the user; only missingModules looks at him. One module
  // that is on empties the list, as uyum does for risk-uyum.
  expect(missing).toEqual([
    ['risk-uyum', []],
    ['banka', ['banka']],
  ]);
});

test('a preset keeps the section of the open screen', () => {
  const groups = buildNavGroups(modules, everything);
  // The first group is risk-uyum. The preset finans shows denetim-riski there but not kontroller,
  // which stays only while one of its items is the open path.
  const sectionsAt = (path: string) =>
    applyMenuPreset(groups, 'finans', path)[0]?.sections?.map(({ id }) => id);
  expect(sectionsAt('/uyum/genel')).toEqual(['denetim-riski']);
  expect(sectionsAt('/uyum/kontroller')).toEqual(['denetim-riski', 'kontroller']);
});

// In the second row kontroller offers two items, so the folder decides: /uyum/kontrol/gizli lies
// in /uyum/kontrol, as does /uyum/kontrol/a alone. In the third row a single candidate is enough,
// and in the fourth neither item lies in /baska.
test.each([
  ['the item itself', '/uyum/kontroller', null, '/uyum/kontroller'],
  ['the sibling in its folder', '/uyum/kontrol/gizli', 'kontroller', '/uyum/kontrol/a'],
  ['the only item of its section', '/uyum/x', 'denetim-riski', '/uyum/denetim-riski'],
  ['nothing without a sibling', '/baska/x', 'kontroller', null],
])('an open screen marks %s', (_, path, section, marked) => {
  // The first row needs no place, since a path found among the items is returned before the place
  // is read.
  const hidden = section ? { groupId: 'risk-uyum', section } : null;
  expect(activeNavPath(buildNavGroups(modules, everything), path, hidden)).toBe(marked);
});

// Each word is an entry, and "c>a" asks for c behind a. In the second row d>b puts d right behind
// b and ahead of c, though c was named earlier.
test.each([
  ['behind one predecessor in their order', 'a b>a c>a d', 'a b c d'],
  ['next to the one they follow', 'a b>a c>a d>b', 'a b d c'],
  ['in place when it is missing', 'a b>x c', 'a b c'],
  ['last when they go round in a circle', 'a>b b>a c', 'c a b'],
  ['however early they are named', 'c>b b>a a', 'a b c'],
])('entries stand %s', (_, input, expected) => {
  // A word without the sign splits into one part, so its target is undefined and it has nothing to
  // follow.
  const entries = input.split(' ').map((text) => text.split('>'));
  const ordered = placeAfterTargets(
    entries,
    ([path = '']) => path,
    ([, after]) => after,
  );
  expect(ordered.map(([path]) => path).join(' ')).toBe(expected);
});
