/*
 * Bundles the SQL driver alone into a temporary folder, imports it from there and lets it dial a
 * loopback server, which shows that it runs with the cloud packages replaced by empty modules.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';
import type { createTdsDriver } from '#workers/sql/tds-driver.ts';
import { loopbackTarget } from '#workers/sql/testing/loopback-target.ts';
import { bundleCode } from './build.ts';

test('bundled and away from all packages, the SQL Server client works without its sign-in to the cloud', async () => {
  const root = mkdtempSync(join(tmpdir(), 'zevra-client-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  await bundleCode({ driver: 'workers/sql/tds-driver.ts' }, root);
  // The bundle holds ES modules named .js, and Node takes their format from the nearest
  // package.json.
  writeFileSync(join(root, 'package.json'), '{ "type": "module" }');
  const bundled: { createTdsDriver: typeof createTdsDriver } = await import(
    pathToFileURL(join(root, 'driver.js')).href
  );
  const greetings: Buffer[] = [];
  const { target } = await loopbackTarget((socket) =>
    socket.once('data', (greeting: Buffer) => {
      greetings.push(greeting);
      // Hanging up on the first bytes makes the attempt fail as a network error.
      socket.destroy();
    }),
  );
  for (const domain of [null, 'OFIS'])
    await expect(
      bundled.createTdsDriver(60_000).open({ ...target, domain }, { connectTimeoutMs: 60_000 }),
    ).rejects.toMatchObject({ name: 'SqlDriverError', code: 'ag' });
  // One greeting for each domain value: both attempts reached the wire before they failed.
  expect(greetings).toHaveLength(2);
});
