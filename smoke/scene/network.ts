import { type MevzuatKancalari, setMevzuatKancalari } from '#main/mevzuat/runtime.ts';
import type { PlatformAdapters } from '#main/runtime/platform/platform.ts';
import type { Scene } from './scene.ts';

/**
 * A run has no network. This switches it on until the scenario ends, with `fetchImpl` as the whole outside world;
 * `fields` replace what else the program takes from outside, such as the key of signed packages.
 */
export function fakeNetwork(
  scene: Scene,
  fetchImpl: typeof fetch,
  fields: Partial<PlatformAdapters> = {},
): void {
  const { platform } = scene.stage.core.yonetim;
  const before = { ...platform, fetchImpl: platform.fetchImpl };
  scene.atEnd(() => Object.assign(platform, before));
  Object.assign(platform, fields, { networkEnabled: true, fetchImpl });
}

/** Only legislation tracking has a network until the scenario ends: `hooks` answer in place of its sources. */
export function fakeLegislation(scene: Scene, hooks: MevzuatKancalari): void {
  const { router } = scene.stage.core;
  const given = { bekle: async () => {}, ...hooks };
  scene.atEnd(() =>
    setMevzuatKancalari(router, Object.fromEntries(Object.keys(given).map((name) => [name, undefined]))),
  );
  setMevzuatKancalari(router, given);
}
