/*
 * Builds a small archive in memory, puts other name bytes into it and compares the names that
 * archiveEntries yields.
 */
import { zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { archiveEntries } from './zip-archive.ts';

test.each([
  ['the console', 'I\x9f\x8dk \x9anl\x81'],
  ['its windows', 'I\xfe\xfdk \xdcnl\xfc'],
])('a file in an archive keeps its name in the code page that Windows has for %s', async (_, name) => {
  // "Işık Ünlü", which the writer of the sample would name in UTF-8.
  const zip = Buffer.from(zipSync({ 'xxxx xxxx/a.txt': Buffer.of() })).toString('latin1');
  // Each name has nine bytes like the text it replaces, so the recorded lengths and offsets still
  // hold.
  const archive = Buffer.from(zip.replaceAll('xxxx xxxx', name), 'latin1');
  const names: string[] = [];
  for await (const entry of archiveEntries(archive)) names.push(entry.name);
  expect(names).toEqual(['Işık Ünlü/a.txt']);
});
