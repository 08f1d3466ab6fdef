/*
 * Checks each summary screen's group and title against the trail of its path, with soft
 * expectations so that one run reports every mismatch.
 */
import { expect, test } from 'vitest';
import { OZET_SCREENS } from '#shared/ozet/screens.ts';
import { routeTrail } from '../routes/registry.ts';

test('a summary names its screens as the menu does', () => {
  for (const { group, path, title } of Object.values(OZET_SCREENS)) {
    const trail = routeTrail(path);
    expect.soft(group, path).toBe(trail?.groupTitle ?? trail?.screenTitle);
    expect.soft(title.startsWith(trail?.screenTitle ?? '?'), path).toBe(true);
  }
});
