/*
 * Talks to the online reset service and turns its HTTP answers into typed outcomes. Both calls run
 * through one ask function, which posts the body and hands the answer to the reader for that call.
 * Callers get an outcome rather than an exception when the post fails, and an answer that fits no
 * known case becomes 'beklenmeyen' with its status.
 */
import { z } from 'zod';
import { parseJson } from '#shared/wire/parse-json.ts';
import { MAKER_HOST } from '../../runtime/net/allowlist.ts';
import {
  type JsonAnswer,
  type NetworkClient,
  NetworkDisabledError,
} from '../../runtime/net/network-client.ts';

// The online reset service sends codes to recovery addresses and approves resets. It never sees a password.

const REQUEST_URL = `https://${MAKER_HOST}/parola-sifirlama/kod-iste`;
const VERIFY_URL = `https://${MAKER_HOST}/parola-sifirlama/kod-dogrula`;

export interface CodeRequest {
  appId: string;
  version: string;
  installationId: string;
  username: string;
  email: string;
}

/** Answers that say nothing about the code. */
export type ServerTrouble =
  { kind: 'ulasilamadi'; networkDisabled: boolean } | { kind: 'beklenmeyen'; status: number };

export type RequestOutcome =
  | { kind: 'gonderildi'; requestId: string; expiresInSec: number; maskedEmail: string }
  | { kind: 'oran'; retryAfterSec: number | null }
  | { kind: 'posta_ayarsiz' }
  | ServerTrouble;

/**
 * The approval and its signature stay unknown here: nothing has checked them yet, and the caller
 * must verify them before acting on them.
 */
export type VerifyOutcome =
  | { kind: 'onay'; approval: unknown; signature: unknown }
  | { kind: 'kod_yanlis'; remainingAttempts: number | null }
  | { kind: 'suresi_doldu' }
  | { kind: 'sunucu_anahtari_yok' }
  | ServerTrouble;

export interface ResetServerClient {
  requestCode(request: CodeRequest): Promise<RequestOutcome>;
  verifyCode(request: { requestId: string; code: string }): Promise<VerifyOutcome>;
}

/**
 * An answer that lacks one of these or has no positive lifetime does not count as a sent code.
 */
const sentReply = z.object({
  requestId: z.string().min(1),
  expiresInSec: z.number().positive(),
  maskedEmail: z.string().min(1),
});
const approvedReply = z.object({ approval: z.unknown(), signature: z.unknown() });
/** Every field may be missing or of another kind. */
const failureReply = z.object({
  kod: z.string().nullable().catch(null),
  tekrarSn: z.number().nullable().catch(null),
  kalanDeneme: z.int().nullable().catch(null),
});

const unexpected = ({ status }: JsonAnswer): ServerTrouble => ({ kind: 'beklenmeyen', status });

function readRequestAnswer(answer: JsonAnswer): RequestOutcome {
  const body = parseJson(answer.text);
  if (answer.ok) {
    const sent = sentReply.safeParse(body);
    // Success in the status is not enough; a body of the wrong shape is reported as unexpected.
    return sent.success ? { kind: 'gonderildi', ...sent.data } : unexpected(answer);
  }
  // Object() turns null or a bare value into an object, whose missing fields then fall back to
  // null instead of failing the parse.
  const { kod, tekrarSn } = failureReply.parse(Object(body));
  // Rounds up to whole seconds and never below one: 59.1 becomes 60, and 0 becomes 1. Without a
  // number the wait stays null, which means unknown rather than none.
  if (answer.status === 429)
    return { kind: 'oran', retryAfterSec: tekrarSn === null ? null : Math.max(1, Math.ceil(tekrarSn)) };
  // A 503 can have other causes, so the code in the body must match as well.
  if (answer.status === 503 && kod === 'POSTA_AYARSIZ') return { kind: 'posta_ayarsiz' };
  return unexpected(answer);
}

function readVerifyAnswer(answer: JsonAnswer): VerifyOutcome {
  const body = parseJson(answer.text);
  if (answer.ok) {
    const approved = approvedReply.safeParse(body);
    return approved.success ? { kind: 'onay', ...approved.data } : unexpected(answer);
  }
  const { kod, kalanDeneme } = failureReply.parse(Object(body));
  if (answer.status === 400 && kod === 'KOD_YANLIS')
    return { kind: 'kod_yanlis', remainingAttempts: kalanDeneme };
  // Here the status alone decides; the body is not looked at.
  if (answer.status === 410) return { kind: 'suresi_doldu' };
  if (answer.status === 503 && kod === 'OZEL_ANAHTAR_YOK') return { kind: 'sunucu_anahtari_yok' };
  return unexpected(answer);
}

export function createResetServerClient(network: NetworkClient): ResetServerClient {
  async function ask<Outcome>(
    url: string,
    body: object,
    read: (answer: JsonAnswer) => Outcome,
  ): Promise<Outcome | ServerTrouble> {
    let answer: JsonAnswer;
    // Only the post is inside the try. An error thrown while reading the answer is therefore not
    // mistaken for an unreachable service.
    try {
      answer = await network.postJson(url, body);
    } catch (error) {
      // Keeps a network that was switched off apart from one that failed, so that the message can
      // tell them apart.
      return { kind: 'ulasilamadi', networkDisabled: error instanceof NetworkDisabledError };
    }
    return read(answer);
  }
  return {
    requestCode: (request) => ask(REQUEST_URL, request, readRequestAnswer),
    verifyCode: (request) => ask(VERIFY_URL, request, readVerifyAnswer),
  };
}
