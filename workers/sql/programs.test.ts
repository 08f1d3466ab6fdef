/*
 * Has Node print one word as raw bytes in two encodings; `runExe` must give the same text for
 * both, with 8D read as ı.
 */
import { expect, test } from 'vitest';
import { runExe } from './programs.ts';

test.each(['latin1', 'utf8'] as const)(
  'what a program prints for a Turkish console keeps its letters: %s',
  async (encoding) => {
    const printed = encoding === 'utf8' ? 'Satıcılar' : 'Sat\x8dc\x8dlar';
    const script = `process.stdout.write(Buffer.from('${printed}', '${encoding}'))`;
    expect(await runExe(process.execPath, ['-e', script])).toMatchObject({ code: 0, stdout: 'Satıcılar' });
  },
);
