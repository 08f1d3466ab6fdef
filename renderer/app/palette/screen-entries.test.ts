/*
 * Checks how screen entries are built and ranked, using one made-up module and a user who may only
 * read. The routes cover an open screen, a hidden one, one that needs a further permission, one in
 * a closed section and one without a component. The entries are built once and shared, as the
 * tests only read them.
 */
import { FileText } from 'lucide-react';
import { expect, test } from 'vitest';
import type { SessionUser } from '#shared/access/session-user.ts';
import { parseMenuOverrides } from '#shared/yonetim/interface/menu.ts';
import { menuAvailability } from '../menu/availability.ts';
import type { ModuleDefinition } from '../routes/definitions.ts';
import { buildScreenEntries, searchScreens } from './screen-entries.ts';

const component = () => null;
const analiz: ModuleDefinition = {
  id: 'analiz',
  title: 'Finansal Analiz',
  group: 'analiz',
  order: 1,
  icon: FileText,
  helpTopics: [],
  reports: [],
  routes: [
    { path: '/analiz/mali-tablolar', title: 'Bilanço ve gelir', section: 'mali-tablolar', component },
    {
      path: '/analiz/tablo-detay',
      title: 'Tablo ayrıntısı',
      section: 'mali-tablolar',
      component,
      hidden: true,
    },
    { path: '/analiz/oranlar', title: 'Oranlar', section: 'oranlar', component, permission: 'history' },
    { path: '/analiz/grup', title: 'Grup tablosu', section: 'grup', component },
    { path: '/analiz/yeni', title: 'Yeni tablo' },
  ],
};
const user: SessionUser = {
  id: 'u',
  username: 'u',
  displayName: 'U',
  role: 'izleyici',
  permissions: ['read'],
  allCompanies: true,
  companyIds: [],
  modules: ['analiz'],
  mustChangePassword: false,
  previousLoginAt: null,
};
/**
 * Both sections are closed, but oranlar also needs 'history', which the user lacks; grup is merely
 * closed.
 */
const closed = { 'analiz/oranlar': false, 'analiz/grup': false };
const entries = buildScreenEntries([analiz], {
  user,
  includeDevOnly: false,
  menu: menuAvailability(parseMenuOverrides({ sections: closed })),
});
const found = (query: string) =>
  searchScreens(entries, query).map(({ path }) => path.slice('/analiz/'.length));

// For 'tablo', the hidden title starts with the word and ranks 0. The other three share rank 1 and
// keep their menu order, in which yeni, having no section, comes first.
test.each([
  ['nothing typed offers only what opens', '  ', ['mali-tablolar']],
  ['a former name finds its screen first', 'MALİ TABLO', ['mali-tablolar', 'tablo-detay']],
  [
    'hidden, closed and coming screens are found by name',
    'tablo',
    ['tablo-detay', 'yeni', 'mali-tablolar', 'grup'],
  ],
  ['every word must occur', 'bilanço oran', []],
])('%s', (_, query, paths) => {
  expect(found(query)).toEqual(paths);
});

// The first screen has both obstacles and must report the missing right, with closed left false.
test('a missing right outweighs a closed place', () => {
  const [locked] = searchScreens(entries, 'oranlar');
  expect(locked).toMatchObject({ closed: false, disabledReason: 'Bu ekran için yetkiniz yok.' });
  const [inClosedPlace] = searchScreens(entries, 'grup tablosu');
  expect(inClosedPlace).toMatchObject({
    closed: true,
    disabledReason: expect.stringContaining('menüde kapalı'),
  });
});
