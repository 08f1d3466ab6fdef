// The licences of everything that is shipped, in one file: most ask that their text goes along with the program.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { z } from 'zod';
import { PACKAGES, packageFolderOf } from './shipped-files.ts';

const LICENCE_FILE = /^(licen[cs]e|notice|copying)(?!.*\.[cm]?[jt]s$)/i;

const MIT = `Permission is hereby granted, free of charge, to any person obtaining a copy of this software and associated documentation files (the "Software"), to deal in the Software without restriction, including without limitation the rights to use, copy, modify, merge, publish, distribute, sublicense, and/or sell copies of the Software, and to permit persons to whom the Software is furnished to do so, subject to the following conditions:

The above copyright notice and this permission notice shall be included in all copies or substantial portions of the Software.

THE SOFTWARE IS PROVIDED "AS IS", WITHOUT WARRANTY OF ANY KIND, EXPRESS OR IMPLIED, INCLUDING BUT NOT LIMITED TO THE WARRANTIES OF MERCHANTABILITY, FITNESS FOR A PARTICULAR PURPOSE AND NONINFRINGEMENT. IN NO EVENT SHALL THE AUTHORS OR COPYRIGHT HOLDERS BE LIABLE FOR ANY CLAIM, DAMAGES OR OTHER LIABILITY, WHETHER IN AN ACTION OF CONTRACT, TORT OR OTHERWISE, ARISING FROM, OUT OF OR IN CONNECTION WITH THE SOFTWARE OR THE USE OR OTHER DEALINGS IN THE SOFTWARE.`;
export const apacheText = () => readFileSync(join(PACKAGES, 'tesseract.js-core', 'LICENSE'), 'utf8');

const person = z.union([z.string(), z.object({ name: z.string() }).transform(({ name }) => name)]);
const description = z.object({
  name: z.string(),
  version: z.string(),
  license: z.string().optional(),
  author: person.optional(),
});

export interface Notice {
  /** What it is for, with its version. */
  name: string;
  text: string;
}

const filesText = (folder: string, names: readonly string[]) =>
  names.map((name) => readFileSync(join(folder, name), 'utf8').trim()).join('\n\n');

/** What a package's description names, for those that leave the text itself out. */
function standardText({ license = '', author }: z.infer<typeof description>): string | undefined {
  const copyright = author ? `Copyright (c) ${author}\n\n` : '';
  if (license.startsWith('MIT')) return copyright + MIT;
  if (license === 'Apache-2.0') return copyright + apacheText();
  return undefined;
}

/** The licence that a package brings; one without any can't be shipped. */
function noticeOf(folder: string): Notice {
  const about = description.parse(JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')));
  const own = filesText(
    folder,
    readdirSync(folder).filter((name) => LICENCE_FILE.test(name)),
  );
  // The bundler's own list names what it works with, not what it leaves in the program.
  const text = own.split('\n# Licenses of bundled dependencies')[0] || standardText(about);
  if (text) return { name: `${about.name} ${about.version}`, text };
  throw new Error(`${about.name} ${about.version} için lisans metni bulunamadı; program onunla dağıtılamaz.`);
}

export function noticesFor(files: readonly string[]): Notice[] {
  const folders = new Set(files.map(packageFolderOf).filter((folder) => folder !== undefined));
  return [...folders].map(noticeOf);
}

/** Node's package lacks its licence; an installed Node has it in its documentation or beside its program. */
export function nodeNotice(): Notice | null {
  const places = [
    '/usr/share/doc/nodejs/LICENSE',
    '/usr/share/doc/nodejs/copyright',
    ...(process.env.PATH ?? '').split(':').map((folder) => join(dirname(folder), 'LICENSE')),
  ];
  const file = places.find((place) => existsSync(place) && readFileSync(place, 'utf8').includes('Node.js'));
  return file ? { name: 'Node.js', text: readFileSync(file, 'utf8').trim() } : null;
}

/** Who shares a text to the letter stands above it together. */
export function noticesText(notices: readonly Notice[]): string {
  const names = new Map<string, Set<string>>();
  for (const { name, text } of notices) {
    const written = text.replaceAll('\r\n', '\n');
    names.set(written, (names.get(written) ?? new Set()).add(name));
  }
  const parts = [...names].map(([text, owners]) => [[...owners].sort().join('\n'), text] as const);
  const line = '='.repeat(80);
  return [
    'Zevra, aşağıdaki yazılımları ve yazı tiplerini içerir. Her birinin lisansı adının altındadır.',
    ...parts.sort(([a], [b]) => (a < b ? -1 : 1)).map((part) => `${line}\n${part.join('\n\n')}`),
    '',
  ].join('\n\n');
}
