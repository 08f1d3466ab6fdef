/*
 * Runs the network client and its address check against a real HTTP server on the loopback
 * address. The client gets a replacement fetch that keeps only the path of an address, so the
 * requests pass the allowlist under their public names and are then answered locally. The path
 * picks the server's answer, and the server logs what reaches it, which lets the last test prove
 * that refused requests were never sent.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { allowedFetch, isAllowedExternalUrl } from './allowlist.ts';
import { createNetworkClient } from './network-client.ts';

const SITE = 'https://www.tcmb.gov.tr';
const LIMIT = 64;
const requests: string[] = [];

const server = createServer((request, response) => {
  const { pathname } = new URL(request.url ?? '/', SITE);
  requests.push(`${request.method} ${pathname}`);
  switch (pathname) {
    case '/kurlar':
      return response.end('\uFEFF<kur>şimdi</kur>');
    case '/sinirda':
      return response.end('a'.repeat(LIMIT));
    case '/buyuk':
      return response.end('a'.repeat(LIMIT + 1));
    // Sends one part and never ends the answer, so the headers arrive in time and the time limit
    // has to strike while the body is being read.
    case '/yavas':
      return response.write('ilk parça');
    case '/tasindi':
      return response.writeHead(302, { Location: 'https://tcmb.gov.tr/kurlar' }).end();
    case '/disari':
      return response.writeHead(302, { Location: 'https://baska.example/kurlar' }).end();
    case '/cok-istek':
      return response.writeHead(429, { 'Retry-After': '120' }).end('{"hata":"bekle"}');
    case '/tarihli':
      return response.writeHead(503, { 'Retry-After': 'Fri, 07 Mar 2025 08:00:00 GMT' }).end();
    default:
      return response.writeHead(404).end('yok');
  }
});

/** Allowed addresses lead to the server on this computer. */
const toTestServer: typeof fetch = (input, init) => {
  // The port is looked up at each request, because the server has none until it listens; listening
  // on 0 lets the system pick a free one.
  const { port } = server.address() as AddressInfo;
  return fetch(`http://127.0.0.1:${port}${new URL(String(input)).pathname}`, init);
};

const client = createNetworkClient({ enabled: true, fetchImpl: toTestServer, maxBytes: LIMIT });

beforeAll(() => new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve)));
afterAll(() => {
  server.closeAllConnections();
  server.close();
});

test.each([
  ['https://www.tcmb.gov.tr/kurlar/today.xml', true],
  ['https://resmigazete.gov.tr/', false],
  ['http://www.tcmb.gov.tr/', false],
  ['https://www.tcmb.gov.tr:8443/', false],
  ['https://www.tcmb.gov.tr.example/', false],
  ['https://www.tcmb.gov.tr@baska.example/', false],
  ['tcmb', false],
])('%s is allowed: %s', (url, allowed) => {
  expect(isAllowedExternalUrl(url)).toBe(allowed);
});

test('a text is read whole or not at all', async () => {
  // The server's text starts with a byte order mark, which TextDecoder drops while decoding.
  expect(await client.getText(`${SITE}/kurlar`)).toEqual({ status: 200, ok: true, text: '<kur>şimdi</kur>' });
  expect(await client.getText(`${SITE}/yok`)).toEqual({ status: 404, ok: false, text: '' });
  // Exactly 64 bytes still pass, since only a size above the cap is refused; 65 bytes fail.
  expect((await client.getText(`${SITE}/sinirda`)).text).toHaveLength(LIMIT);
  await expect(client.getText(`${SITE}/buyuk`)).rejects.toThrow(
    'Yanıt beklenenden büyük olduğu için kullanılmadı.',
  );
  await expect(client.getText(`${SITE}/yavas`, { timeoutMs: 50 })).rejects.toMatchObject({
    name: 'NetworkTimeoutError',
  });
});

test('a posted document is answered with its body and the hint when to try again', async () => {
  expect(await client.postJson(`${SITE}/cok-istek`, {})).toEqual({
    status: 429,
    ok: false,
    text: '{"hata":"bekle"}',
    retryAfterSec: 120,
  });
  // A date in Retry-After becomes NaN as a number, so the answer carries no hint.
  expect(await client.postJson(`${SITE}/tarihli`, {})).toEqual({ status: 503, ok: false, text: '' });
});

test('nothing leaves for a host that is not listed, not by a redirect either', async () => {
  expect((await client.getText(`${SITE}/tasindi`)).ok).toBe(true);
  await expect(client.getText(`${SITE}/disari`)).rejects.toThrow('https://baska.example/kurlar');
  // Forgets the requests of the earlier tests, so that the final check covers just the two
  // refusals below.
  requests.length = 0;
  await expect(allowedFetch('https://baska.example/', {}, toTestServer)).rejects.toMatchObject({
    name: 'NetworkNotAllowedError',
  });
  const switchedOff = createNetworkClient({ enabled: false, fetchImpl: toTestServer });
  await expect(switchedOff.getText(`${SITE}/kurlar`)).rejects.toMatchObject({ name: 'NetworkDisabledError' });
  expect(requests).toEqual([]);
});
