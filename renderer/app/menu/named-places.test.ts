import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { ROUTES } from '../routes/registry.ts';
import { NAV_GROUPS } from './places.ts';

const ROOMS = ['packages', 'engine', 'main', 'workers', 'renderer', ':!*.test.*'];

const fold = (text: string) => text.toLocaleLowerCase('tr');

const PLACES = NAV_GROUPS.map(({ id, title, sections = [] }) => ({
  path: new RegExp(`(?<!\\p{L} )${fold(title)} [>›] ([^>›'"\`(.,]+)`, 'gu'),
  titles: [...ROUTES.filter(({ navGroupId }) => navGroupId === id), ...sections].map((place) =>
    fold(place.title),
  ),
}));

test('wherever a text sends its reader through the menu, he finds the place', () => {
  const texts = execFileSync('git', ['grep', '-hE', ' [>›] ', '--', ...ROOMS], {
    encoding: 'utf8',
    maxBuffer: 1e8,
  });
  const lost = PLACES.flatMap(({ path, titles }) =>
    [...fold(texts).matchAll(path)]
      .filter(([, named = '']) => !titles.some((title) => named.startsWith(title)))
      .map(([found]) => found),
  );
  expect(lost).toEqual([]);
});
