// The one way to the public sources of legislation tracking.
import { KaynakBicimiHatasi, KaynakHatasi } from '#shared/mevzuat/kaynak/hatalar.ts';
import type { IstekSiniri } from '#shared/mevzuat/kaynak/kaynaklar.ts';
import { allowedFetch, NetworkNotAllowedError } from '../../runtime/net/allowlist.ts';
import { certificateProblem } from '../../runtime/net/certificates.ts';
import {
  isConnectionFailure,
  NetworkTimeoutError,
  ResponseTooLargeError,
  readLimited,
  timeoutController,
} from '../../runtime/net/exchange.ts';

export interface KaynakIstegi extends IstekSiniri {
  method?: 'GET' | 'POST';
  headers?: Readonly<Record<string, string>>;
  body?: string;
  /** Gives the request up; its reason is raised. */
  signal?: AbortSignal;
}

export interface KaynakIstemcisi {
  /** Gives the whole answer. Fails with a `KaynakHatasi`, for a too long one with a `ResponseTooLargeError`. */
  getir(address: string, request: KaynakIstegi): Promise<{ bytes: Uint8Array }>;
}

export interface KaynakAgi {
  /** The network switch of the program. */
  enabled: boolean;
  fetchImpl?: typeof fetch | undefined;
}

/** What a source answers or fails to answer, as opposed to a fault of the program; its message is for the user. */
export const isSourceProblem = (error: unknown): error is Error =>
  error instanceof KaynakHatasi ||
  error instanceof KaynakBicimiHatasi ||
  error instanceof ResponseTooLargeError;

/** The sites turn away requests that name no browser. */
const USER_AGENT =
  'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Safari/537.36';

export const AG_KAPALI = 'Dış bağlantı kapalı olduğu için kaynağa bağlanılmadı.';
const TIMED_OUT = 'Sunucu zamanında yanıt vermedi; bağlantı kesildi.';

/** The network is asked for at each request: it may be switched or replaced while the program runs. */
export function createKaynakIstemcisi(network: () => KaynakAgi): KaynakIstemcisi {
  return {
    async getir(address, { timeoutMs, maxBytes, headers, signal, ...request }) {
      const { enabled, fetchImpl } = network();
      if (!enabled) throw new KaynakHatasi('ag_kapali', AG_KAPALI);
      signal?.throwIfAborted();
      const { controller, clear } = timeoutController(timeoutMs);
      const giveUp = () => controller.abort();
      signal?.addEventListener('abort', giveUp);
      try {
        const sent = {
          ...request,
          headers: { 'User-Agent': USER_AGENT, ...headers },
          signal: controller.signal,
        };
        const response = await allowedFetch(address, sent, fetchImpl);
        const problem = answerProblem(response);
        if (!problem) return { bytes: await govdeOku(response, maxBytes, controller) };
        controller.abort();
        throw problem;
      } catch (error) {
        signal?.throwIfAborted();
        throw sourceError(error, address);
      } finally {
        signal?.removeEventListener('abort', giveUp);
        clear();
      }
    },
  };
}

/** Reads a body that stays under the cap, in the time that its controller allows. */
export async function govdeOku(
  response: Response,
  maxBytes: number,
  controller: AbortController,
): Promise<Uint8Array> {
  try {
    return await readLimited(response, maxBytes, controller);
  } catch (error) {
    if (error instanceof NetworkTimeoutError) throw new KaynakHatasi('zaman_asimi', TIMED_OUT);
    throw error;
  }
}

/** The legislation portal answers for a missing text with a page that says so. */
const MISSING_PAGE = /\/ErrorPage\?code=404/i;

function answerProblem({ ok, status, url }: Response): KaynakHatasi | null {
  if ([404, 410].includes(status) || MISSING_PAGE.test(url))
    return new KaynakHatasi(
      'bulunamadi',
      'Kaynakta böyle bir belge yok; türünü ve numarasını denetleyin.',
      status,
    );
  if (status >= 500 || [408, 429].includes(status))
    return new KaynakHatasi(
      'sunucu',
      `Kaynak site şu anda yanıt veremiyor (${status}). Biraz sonra yeniden deneyin.`,
      status,
    );
  return ok ? null : new KaynakHatasi('bicim', `Kaynak site isteği kabul etmedi (${status}).`, status);
}

function sourceError(error: unknown, address: string): unknown {
  if (error instanceof KaynakHatasi || error instanceof ResponseTooLargeError) return error;
  if (error instanceof NetworkNotAllowedError) return new KaynakHatasi('izin_yok', error.message);
  if (error instanceof NetworkTimeoutError) return new KaynakHatasi('zaman_asimi', TIMED_OUT);
  const { host } = new URL(address);
  const certificate = certificateProblem(error);
  if (certificate)
    return new KaynakHatasi(
      'sunucu',
      `${host} sitesinin güvenlik sertifikası doğrulanamadığı için bağlanılmadı (${certificate}). Bilgisayarın tarih ve saatini denetleyin; doğruysa bilgi işlem sorumlunuzdan sitenin ara sertifikasını bilgisayarın sertifika deposuna eklemesini isteyin.`,
      null,
      { cause: error },
    );
  if (!isConnectionFailure(error)) return error;
  return new KaynakHatasi(
    'sunucu',
    `${host} sitesine ulaşılamadı. İnternet bağlantınızı denetleyip yeniden deneyin.`,
    null,
    { cause: error },
  );
}
