/*
 * Tests the search for servers and the step-by-step diagnosis without a real SQL Server. The
 * search gets a fake transport with prepared replies, so both the addresses asked and the list
 * made of the answers can be checked. The diagnosis runs over real loopback sockets: a UDP socket
 * plays the Browser and names the port of a plain TCP listener.
 */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { createServer } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createNetworkDiscovery } from './discovery.ts';
import { dgramExchange, type Transport } from './sockets.ts';

/**
 * Builds a Browser reply: the kind 5, the length with its low byte first, then the text. A text of
 * 300 characters gives the length bytes 44 and 1.
 */
const answer = (text: string) =>
  Buffer.concat([Buffer.of(5, text.length % 256, text.length >> 8), Buffer.from(text, 'latin1')]);
const record = (host: string, instance: string, rest: string) =>
  `ServerName;${host};InstanceName;${instance};${rest};;`;

test('only private networks are asked, and each answering instance is listed once', async () => {
  const zirve = record('ANA', 'ZRV2019EXP', 'Version;15.0.2000.5;tcp;1450');
  // The same instance answers three times, twice over loopback, and must appear once with its
  // network address. The record with host "<b>" and the two-byte datagram must both vanish.
  const transport = vi.fn<Transport>(async () => [
    { address: '127.0.0.1', bytes: answer(zirve) },
    {
      address: '192.168.1.10',
      bytes: answer(record('<b>', 'X', 'tcp;1') + record('ANA', 'mssqlserver', 'Version;x') + zirve),
    },
    { address: '127.0.0.1', bytes: answer(zirve) },
    { address: '192.168.1.11', bytes: Buffer.of(5, 0) },
  ]);
  const card = (address: string, internal = false) => [{ address, netmask: '255.255.254.0', internal }];
  const interfaces = () => ({
    lo: card('127.0.0.1', true),
    ofis: card('192.168.0.20'),
    dis: card('8.8.8.8'),
  });
  expect((await createNetworkDiscovery({ transport, interfaces }).discover()).servers).toMatchObject([
    { instance: 'ZRV2019EXP', port: 1450, address: '192.168.1.10', product: 'SQL Server 2019' },
    { instance: null, port: null, version: null },
  ]);
  expect(transport.mock.calls[0]?.[0]).toEqual(['192.168.1.255', '255.255.255.255']);
});

test('the diagnosis asks the Browser for the port, tries it, and names where to mend it', async () => {
  // Port 0 lets the system choose free ports, so the test can't clash with a real server or
  // Browser.
  const server = createServer().listen(0, '127.0.0.1');
  const browser = createSocket('udp4').bind(0, '127.0.0.1');
  onTestFinished(() => void browser.close());
  await Promise.all([once(server, 'listening'), once(browser, 'listening')]);
  const address = server.address();
  const port = typeof address === 'object' && address?.port;
  browser.on('message', (asked, from) => {
    // The exact request for ZRV: the byte 4, the name and a closing zero.
    const known = asked.toString('latin1') === '\x04ZRV\0';
    // An unknown name gets an empty reply, so the Browser step fails at once and needn't wait for
    // the timeout.
    browser.send(answer(known ? record('ANA', 'ZRV', `tcp;${port}`) : ''), from.port, from.address);
  });
  const discovery = createNetworkDiscovery({
    transport: (...exchange) => dgramExchange(browser.address().port, ...exchange),
  });
  const diagnose = (host: string) =>
    discovery.diagnose({ host, instance: null, port: null, allowExternal: false });
  const passes = async (host: string) => (await diagnose(host)).steps.map(({ passed }) => passed);

  expect(await passes('localhost\\ZRV')).toEqual([true, true, true, null]);
  // The Browser step fails, so the port is left unmeasured.
  expect(await passes('localhost\\YOK')).toEqual([true, false, null, null]);
  // An outside name is refused at the first step, so nothing after it is measured.
  expect(await passes('sql.example.com')).toEqual([false, null, null, null]);
  // With the listener gone, the Browser still names its port but the connection is refused, which
  // leaves the TCP step as the single failure.
  await once(server.close(), 'close');
  expect(await diagnose('localhost\\ZRV')).toMatchObject({
    summary: '1 adım düzeltilmeli: TCP portu.',
    suggestion: expect.stringMatching(/^Ana makinede/),
  });
});
