/** A printer's answer as it came, for the person who reads a diagnostic. */
export function replyText(bytes: readonly number[]): string {
  return bytes.map((byte) => byte.toString(16).padStart(2, '0')).join(' ') || 'no response';
}

/** Every ESC/POS status byte has bits 1 and 4 set, and bits 0 and 7 clear. */
const isStatusByte = (byte: number) => (byte & 0x93) === 0x12;

/** The four real-time status bytes, in words. */
export function statusSentence(bytes: readonly number[]): string {
  if (bytes.length !== 4 || !bytes.every(isStatusByte)) {
    return `No complete ESC/POS status reply (${replyText(bytes)}).`;
  }
  const [printer = 0, offlineCause = 0, , paper = 0] = bytes;
  const findings = [
    printer & 0x08 ? 'offline' : 'online',
    offlineCause & 0x04 ? 'cover open' : 'cover closed',
    paper & 0x60 ? 'paper empty' : 'paper present',
    offlineCause & 0x40 ? 'error reported' : 'no error reported',
  ];
  return `Printer replied: ${findings.join('; ')}.`;
}
