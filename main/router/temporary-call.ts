import type { ProcedureContract } from '#shared/contracts/define.ts';
import type { CallContext } from '#shared/contracts/result.ts';
import {
  GECICI_KAPALI_MESAJI,
  GECICI_SIRKET_ID,
  geciciKimlikIceriyor,
} from '#shared/contracts/temporary-company.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { DatabaseHandle } from '../db/connection.ts';
import { runWithGeciciKimlik } from '../db/ids.ts';
import { companyOfCall } from './call-targets.ts';

const MIXED_COMPANIES_MESSAGE =
  'Geçici şirketin verisi başka bir şirketin verisiyle birlikte kullanılamaz; çağrıda yalnız geçici şirket olmalı.';
const TOO_LARGE_MESSAGE =
  'Gönderilen veri bir kerede işlenemeyecek kadar büyük. Veriyi daha küçük parçalara bölüp yeniden deneyin.';

/**
 * Namespaces that work on the whole installation whatever a call holds. On the temporary database, where its user sees
 * every company, they would pass his own scope by.
 */
const OF_THE_INSTALLATION: ReadonlySet<string> = new Set([
  'yedek',
  'aktarim',
  'fabrikaSifirla',
  'guncelleme',
  'isler',
  'system',
  'auth',
  'users',
  'ikifaktor',
]);

/** The store of the temporary company, as the router uses it. */
export interface TemporaryCompany {
  /** Its database while it is open for this user. */
  handleFor(userId: string): DatabaseHandle | null;
  kapaniyorMu(): boolean;
  /** Counts a running call; the returned function ends it. */
  cagriBasla(): () => void;
}

/** A call belongs to the temporary company when the window says so or when it names anything made there. */
export function isTemporaryCall(contract: ProcedureContract, input: unknown, context?: CallContext): boolean {
  if (OF_THE_INSTALLATION.has(contract.name.slice(0, contract.name.indexOf('.')))) return false;
  const ofCompanies = contract.module && contract.module !== 'yonetim' && !contract.sharedData;
  if (context?.gecici && ofCompanies) return true;
  const scan = geciciKimlikIceriyor([companyOfCall(contract, input), input]);
  // Sent to either database on a guess, it could write where it doesn't belong.
  if (scan === 'cut') throw new ZvError('DOGRULAMA', TOO_LARGE_MESSAGE);
  return scan === 'found';
}

/** Runs the call on the temporary company's own database, which stays open until the call has ended. */
export async function runTemporaryCall<T>(
  gecici: TemporaryCompany | undefined,
  userId: string | undefined,
  companyId: string | null,
  run: (handle: DatabaseHandle) => Promise<T>,
): Promise<T> {
  if (gecici?.kapaniyorMu()) throw new ZvError('GECICI_KAPANIYOR');
  const handle = userId && gecici?.handleFor(userId);
  if (!gecici || !handle) throw new ZvError('BULUNAMADI', GECICI_KAPALI_MESAJI, { gecici: true });
  if (companyId && companyId !== GECICI_SIRKET_ID)
    throw new ZvError('DOGRULAMA', MIXED_COMPANIES_MESSAGE, { gecici: true });
  const end = gecici.cagriBasla();
  try {
    return await runWithGeciciKimlik(() => run(handle));
  } finally {
    end();
  }
}
