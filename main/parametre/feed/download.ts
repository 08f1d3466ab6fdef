// Reads the maker's feed and the package that it announces. Every failure is a status with its sentence.
import { isUtf8 } from 'node:buffer';
import {
  type FeedPackage,
  type FeedProblemStatus,
  feedPackageSchema,
} from '#shared/parametre/feed/announcement.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatFileSize } from '#shared/text/display.ts';
import { allowedFetch, MAKER_HOST, NetworkNotAllowedError } from '../../runtime/net/allowlist.ts';
import { ResponseTooLargeError, readLimited, timeoutController } from '../../runtime/net/exchange.ts';
import type { PlatformAdapters } from '../../runtime/platform/platform.ts';
import {
  PACKAGE_MAX_BYTES,
  type PackagePayload,
  sha256Of,
  verifyParameterPackage,
} from '../packages/package-file.ts';
import { readSignedDocument, type SignedFormat } from '../packages/signed-document.ts';

/**
 * Also the base against which a package's file address is resolved, so moving the feed moves
 * relative package addresses with it.
 */
export const PARAMETER_FEED_URL = `https://${MAKER_HOST}/parametre/besleme.json`;

export const PARAMETER_FEED = {
  format: 'zvbesleme',
  version: 1,
  signaturePrefix: 'zevra-parametre-beslemesi-v1\n',
  feedTimeoutMs: 15_000,
  downloadTimeoutMs: 60_000,
  maxFeedBytes: 1024 * 1024,
  maxPackageBytes: 8 * 1024 * 1024,
  packageFolder: 'parametre-paketleri',
} as const;

/**
 * The shared settings are spread in, so the format name, version and signature prefix used for
 * reading are the same ones that PARAMETER_FEED exports.
 */
const FEED_FORMAT: SignedFormat<FeedPackage> = {
  ...PARAMETER_FEED,
  purpose: 'besleme',
  content: feedPackageSchema,
  problems: {
    json: 'Besleme yanıtı okunamadı (JSON değil); kullanılmadı.',
    form: 'Besleme yanıtı Zevra parametre beslemesi biçiminde değil veya sürümü desteklenmiyor.',
    signature:
      'Besleme imzası doğrulanamadı. Sunucu yanıtı değiştirilmiş veya Zevra tarafından imzalanmamış olabilir; paket indirilmedi.',
    content: 'Besleme imzası geçerli ancak paket bilgisi hatalı: ',
  },
};

const MANUAL_HINT =
  'Elinizde bir paket dosyası varsa Parametreler ekranında “Paket içe aktar” ile ekleyebilirsiniz.';

/**
 * Takes just the three platform members used here: the network switch, the fetch function and the
 * key that both the feed and the package are verified with.
 */
export type FeedNetwork = Pick<PlatformAdapters, 'networkEnabled' | 'fetchImpl' | 'packageKey'>;

/**
 * The ok field tells a problem from a result, so callers can pass a problem on unchanged.
 */
export interface FeedProblem {
  ok: false;
  status: FeedProblemStatus;
  message: string;
}

const problem = (status: FeedProblemStatus, message: string): FeedProblem => ({ ok: false, status, message });

interface Transfer {
  accept: string;
  timeoutMs: number;
  maxBytes: number;
  messages: {
    switchedOff: string;
    notAllowed: string;
    unreachable: string;
    answered(status: number): string;
    brokenOff: string;
    tooLarge: string;
  };
}

/**
 * One exchange for both the feed and the package. Failures come back as values, with the caller
 * supplying the sentences, and the status depends on where the exchange stopped.
 */
async function transfer(
  network: FeedNetwork,
  url: string,
  { accept, timeoutMs, maxBytes, messages }: Transfer,
): Promise<{ ok: true; bytes: Uint8Array } | FeedProblem> {
  // Checked before the timer starts, so this early return leaves nothing to clear.
  if (!network.networkEnabled) return problem('kapali', messages.switchedOff);
  const { controller, clear } = timeoutController(timeoutMs);
  // Declared outside the try so that the catch can tell whether an answer had begun when the error
  // came.
  let response: Response | undefined;
  try {
    const headers = { Accept: accept, 'Cache-Control': 'no-cache' };
    response = await allowedFetch(url, { headers, signal: controller.signal }, network.fetchImpl);
    // Awaited inside the try, so a failure while the body is read is caught below and the time
    // limit covers the body as well as the headers.
    if (response.ok) return { ok: true, bytes: await readLimited(response, maxBytes, controller) };
    // The body of an error answer is not wanted, so the exchange is ended instead of being read to
    // its end.
    controller.abort();
    return problem('hata', messages.answered(response.status));
  } catch (error) {
    // The two known errors must be tested first, because whatever is left, a timeout included,
    // counts as being offline.
    if (error instanceof NetworkNotAllowedError) return problem('hata', messages.notAllowed);
    if (error instanceof ResponseTooLargeError) return problem('reddedildi', messages.tooLarge);
    // A response that is already set means the headers arrived and the body then broke off;
    // otherwise the server was not reached.
    return problem('cevrimdisi', response ? messages.brokenOff : messages.unreachable);
  } finally {
    clear();
  }
}

export async function readParameterFeed(
  network: FeedNetwork,
  lastSuccessAt: string | null,
): Promise<{ ok: true; pkg: FeedPackage } | FeedProblem> {
  // Without an earlier success this reads "henüz başarılı denetim yok." followed by the hint about
  // importing a file by hand.
  const since = `${lastSuccessAt ? `son denetim ${formatDate(lastSuccessAt)}` : 'henüz başarılı denetim yok'}. ${MANUAL_HINT}`;
  const unreachable = `Parametre beslemesi sunucusuna ulaşılamadı; ${since}`;
  const answer = await transfer(network, PARAMETER_FEED_URL, {
    accept: 'application/json',
    timeoutMs: PARAMETER_FEED.feedTimeoutMs,
    maxBytes: PARAMETER_FEED.maxFeedBytes,
    messages: {
      switchedOff: `Dış bağlantı kapalı olduğu için resmî kaynak beslemesi denetlenmedi. ${MANUAL_HINT}`,
      notAllowed: 'Besleme adresi izin listesinde olmadığı için bağlantı kurulmadı.',
      unreachable,
      answered: (status) => `Parametre beslemesi sunucusu ${status} koduyla yanıt verdi; ${since}`,
      brokenOff: unreachable,
      tooLarge: `Besleme yanıtı ${formatFileSize(PARAMETER_FEED.maxFeedBytes)} sınırını aştığı için kullanılmadı.`,
    },
  });
  if (!answer.ok) return answer;
  // The transfer has only brought bytes. The signed document reader decides whether they are a
  // feed, and its problem sentence is passed on as a refusal.
  const document = readSignedDocument(
    FEED_FORMAT,
    new TextDecoder().decode(answer.bytes),
    network.packageKey,
  );
  return document.ok ? { ok: true, pkg: document.content } : problem('reddedildi', document.problem);
}

export interface PackageDownload {
  ok: true;
  payload: PackagePayload;
  bytes: Uint8Array;
}

export async function downloadParameterPackage(
  network: FeedNetwork,
  pkg: FeedPackage,
): Promise<PackageDownload | FeedProblem> {
  const { version } = pkg;
  // The announced file may be relative: "../eski/1.4.zvparam" resolves to "/eski/1.4.zvparam" on
  // the feed's host. An absolute address replaces the host, which the allowlist then judges.
  // URL.parse gives null for an address it cannot parse, where the URL constructor would throw.
  const answer = await transfer(network, URL.parse(pkg.file, PARAMETER_FEED_URL)?.href ?? '', {
    accept: 'application/json, application/octet-stream',
    timeoutMs: PARAMETER_FEED.downloadTimeoutMs,
    maxBytes: PARAMETER_FEED.maxPackageBytes,
    messages: {
      switchedOff: `Dış bağlantı kapalı olduğu için paket indirilmedi. ${MANUAL_HINT}`,
      notAllowed: 'Paket adresi izin listesinde olmadığı için indirilmedi.',
      unreachable: `Paket ${version} indirilemedi: sunucuya ulaşılamadı. ${MANUAL_HINT}`,
      answered: (status) =>
        `Paket ${version} indirilemedi: sunucu ${status} koduyla yanıt verdi. ${MANUAL_HINT}`,
      brokenOff: `Paket ${version} indirilirken bağlantı kesildi. ${MANUAL_HINT}`,
      tooLarge: `Paket dosyası ${formatFileSize(PARAMETER_FEED.maxPackageBytes)} sınırını aştığı için indirilmedi.`,
    },
  });
  return answer.ok ? checkDownload(answer.bytes, pkg, network.packageKey) : answer;
}

/**
 * Compares the raw bytes with the announcement first, then decodes and verifies the package
 * itself. The first mismatch ends the check with its own sentence.
 */
function checkDownload(
  bytes: Uint8Array,
  { version, sha256, sizeBytes }: FeedPackage,
  key: string,
): PackageDownload | FeedProblem {
  const refused = (message: string) => problem('reddedildi', message);
  // The strings are compared exactly, so both digests must use the same letter case.
  if (sha256Of(bytes) !== sha256)
    return refused(
      `İndirilen paketin SHA-256 özeti beslemedeki özetle uyuşmuyor; dosya değiştirilmiş veya eksik inmiş olabilir. Paket ${version} reddedildi ve içe aktarılmadı.`,
    );
  // The digest already matched here, so a difference means that the announcement contradicts
  // itself, for example by stating 7 bytes for a longer file.
  if (bytes.length !== sizeBytes)
    return refused(
      `İndirilen paketin boyutu (${bytes.length} bayt) beslemede yazan boyuttan (${sizeBytes} bayt) farklı; paket ${version} reddedildi.`,
    );
  // A separate limit from the transfer's 8 MiB: that one stops the reading, this one is the size
  // that the package format accepts.
  if (bytes.length > PACKAGE_MAX_BYTES.value)
    return refused(
      `Paket ${version}, programın kabul ettiği en büyük paket boyutunu (${formatFileSize(PACKAGE_MAX_BYTES.value)}) aşıyor; içe aktarılmadı.`,
    );
  // TextDecoder would quietly turn invalid bytes into replacement characters, so they have to be
  // caught before decoding.
  if (!isUtf8(bytes)) return refused(`Paket ${version} okunamadı (UTF-8 metin değil); içe aktarılmadı.`);
  const verified = verifyParameterPackage(new TextDecoder().decode(bytes), key);
  if (!verified.ok) return refused(verified.problem);
  const { payload } = verified;
  // A correctly signed package can still be the wrong one: a file that holds 1.4 is refused when
  // the feed announced 1.5.
  if (payload.version !== version)
    return refused(
      `Paket dosyasındaki sürüm (${payload.version}) beslemedeki sürümle (${version}) uyuşmuyor; paket reddedildi.`,
    );
  // The untouched bytes go back with the payload, so a stored copy matches the digest that was
  // checked.
  return { ok: true, payload, bytes };
}
