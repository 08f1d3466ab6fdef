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
