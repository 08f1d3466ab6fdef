/*
 * Runs indirmeKarari over a table of downloads, without network or files. Each row gives a title,
 * the download, an optional extra permission and either null for acceptance or a fragment of the
 * expected reason.
 */
import { expect, test } from 'vitest';
import { indirmeKarari } from './download-rules.ts';

const PORTAL = 'https://dijital.gib.gov.tr/levha';
/**
 * Acceptable in every respect, so a row that changes one property is refused for that property
 * alone.
 */
const pdf = { addresses: [PORTAL], mimeType: 'application/pdf', fileName: 'levha.pdf', totalBytes: 1000 };
/**
 * Counts only when the address is the loopback host too; the row that permits ornek.com this way
 * is still refused.
 */
const local = { yerelAlan: '127.0.0.1' };

// Addresses are judged first, then type, then size, so the huge file needs a good address and type
// to reach its check: 16 MB is 16,777,216 bytes against a limit of 15,728,640.
test.each([
  ['a plate of the portal', pdf, undefined, null],
  ['one that the portal’s page made', { ...pdf, addresses: [`blob:${PORTAL}`] }, undefined, null],
  [
    'one that another page made',
    { ...pdf, addresses: ['blob:https://ornek.com/1'] },
    undefined,
    'alınmadı (ornek.com).',
  ],
  ['a general type with a PDF name', { ...pdf, mimeType: 'Application/Octet-Stream; x=1' }, undefined, null],
  ['this computer in a self-check run', { ...pdf, addresses: ['http://127.0.0.1:8080/a'] }, local, null],
  [
    'a redirect that leaves the portals',
    { ...pdf, addresses: [PORTAL, 'https://ornek.com/levha.pdf'] },
    undefined,
    'alınmadı (ornek.com).',
  ],
  [
    'an unencrypted page',
    { ...pdf, addresses: ['http://dijital.gib.gov.tr/'] },
    undefined,
    '(dijital.gib.gov.tr)',
  ],
  [
    'a user name',
    { ...pdf, addresses: ['https://a@dijital.gib.gov.tr/'] },
    undefined,
    '(dijital.gib.gov.tr)',
  ],
  ['a longer host', { ...pdf, addresses: ['https://dijital.gib.gov.tr.ornek.com/'] }, undefined, 'ornek.com'],
  ['no address', { ...pdf, addresses: [] }, undefined, 'dışından geldiği için alınmadı.'],
  ['this computer otherwise', { ...pdf, addresses: ['http://127.0.0.1/a'] }, undefined, '(127.0.0.1)'],
  [
    'another host in a self-check run',
    { ...pdf, addresses: ['https://ornek.com/'] },
    { yerelAlan: 'ornek.com' },
    '(ornek.com)',
  ],
  [
    'a general type with another name',
    { ...pdf, mimeType: 'application/octet-stream', fileName: 'levha.exe' },
    undefined,
    'bir PDF olmadığı',
  ],
  ['a page', { ...pdf, mimeType: 'text/html' }, undefined, 'bir PDF olmadığı'],
  ['a huge file', { ...pdf, totalBytes: 16 * 1024 * 1024 }, undefined, '15 MB üstü'],
])('decides on a download: %s', (_case, download, extra, reason) => {
  // An undefined `extra` falls back to the default, which permits no local server.
  const decision = indirmeKarari(download, extra);
  expect(decision).toEqual(
    reason === null ? { kabul: true } : expect.objectContaining({ neden: expect.stringContaining(reason) }),
  );
});
