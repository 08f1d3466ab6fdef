/*
 * Fails when an obligation names a screen path that no registered route has.
 */
import { expect, test } from 'vitest';
import { YUKUMLULUKLER } from '#shared/takvim/merkez/catalogue.ts';
import { ROUTES } from '../../app/routes/registry.ts';

test("every obligation's screen exists", () => {
  // An obligation without ekran is skipped; comparing the leftovers with [] makes a failure print
  // the offending entries.
  expect(YUKUMLULUKLER.filter(({ ekran }) => ekran && !ROUTES.some(({ path }) => path === ekran))).toEqual(
    [],
  );
});
