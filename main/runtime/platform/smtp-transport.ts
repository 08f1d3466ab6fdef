export interface SmtpConfig {
  host: string;
  port: number;
  security: 'ssl' | 'starttls' | 'yok';
  /** Without a name there is no login. */
  username: string | null;
  password: string | null;
  connectionTimeoutMs: number;
  greetingTimeoutMs: number;
  socketTimeoutMs: number;
}

export interface SmtpMail {
  from: { name: string | null; address: string };
  to: readonly string[];
  cc: readonly string[];
  subject: string;
  text: string;
  attachments: readonly { filename: string; content: Uint8Array; contentType: string }[];
}

export interface SmtpTransport {
  /** Connects and logs in, no more. */
  verify(): Promise<void>;
  send(mail: SmtpMail): Promise<{ accepted: number; rejected: string[] }>;
  close(): void;
}

export async function createSmtpTransport(config: SmtpConfig): Promise<SmtpTransport> {
  // Few starts of the program ever send mail.
  const { createTransport } = await import('nodemailer');
  const { host, port, security, username, password } = config;
  const transport = createTransport({
    host,
    port,
    secure: security === 'ssl',
    requireTLS: security === 'starttls',
    ignoreTLS: security === 'yok',
    ...(username && { auth: { user: username, pass: password ?? '' } }),
    connectionTimeout: config.connectionTimeoutMs,
    greetingTimeout: config.greetingTimeoutMs,
    socketTimeout: config.socketTimeoutMs,
    tls: { minVersion: 'TLSv1.2' },
    // A message brings its own bytes: nothing in it may name a file or an address to be sent along.
    disableFileAccess: true,
    disableUrlAccess: true,
    logger: false,
    debug: false,
  });
  return {
    async verify() {
      await transport.verify();
    },
    async send({ from, to, cc, subject, text, attachments }) {
      const { accepted, rejected } = await transport.sendMail({
        from: from.name ? { name: from.name, address: from.address } : from.address,
        to: [...to],
        ...(cc.length && { cc: [...cc] }),
        subject,
        text,
        attachments: attachments.map((file) => ({ ...file, content: Buffer.from(file.content) })),
      });
      return {
        accepted: accepted?.length ?? to.length + cc.length,
        rejected: rejected ?? [],
      };
    },
    close: () => transport.close(),
  };
}
