/*
 * Checks the help topics on disk against the app's routes, then the search index built from them.
 * Both tests share topics that are read once, at load.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { searchIndex } from '../../tools/help/booklet.ts';
import { readTopics } from '../../tools/help/topics.ts';
import { navGroup } from '../app/menu/places.ts';
import { ROUTES } from '../app/routes/registry.ts';

const topics = readTopics(join(import.meta.dirname, 'konular'));

test('the "?" of every screen opens a topic under its heading of the menu and its title: add konular/<module>-<screen>.md', () => {
  // A route without a topic gives undefined here, so the comparison fails and shows that path. A
  // topic filed under the wrong heading or title shows up the same way.
  const helped = new Map(topics.map(({ route, chapter, title }) => [route, `${chapter} › ${title}`]));
  expect(ROUTES.map(({ path }) => [path, helped.get(path)])).toEqual(
    ROUTES.map(({ path, title, navGroupId }) => [path, `${navGroup(navGroupId).title} › ${title}`]),
  );
});

test('the search index finds a part of a topic under its place', () => {
  const { entries, map } = searchIndex(topics);
  expect(entries).toContainEqual({
    id: 'giris--beni-hatirla',
    title: 'Beni hatırla',
    path: 'Başlangıç › Giriş yapma',
    text: expect.stringContaining('Kilit ekranı yine parola ister.'),
    level: 3,
  });
  expect(map.routes['/yonetim/yardim']).toBe('yonetim-yardim');
});
