import type { Fetch, SocketClass } from './network';
import { isNetworkCut } from './simulator/tablet';

function failIfCut() {
  if (isNetworkCut.get()) throw new TypeError('Network request failed');
}

export const deviceFetch: Fetch = async (url, init) => {
  failIfCut();
  const response = await fetch(url, init);
  failIfCut();
  return response;
};

class CuttableSocket extends WebSocket {
  constructor(url: string | URL, protocols?: string | string[]) {
    super(url, protocols);
    const closeIfCut = () => isNetworkCut.get() && this.readyState === WebSocket.OPEN && this.close();
    this.addEventListener('open', closeIfCut);
    this.addEventListener('close', isNetworkCut.subscribe(closeIfCut));
  }
}

export const DeviceSocket: SocketClass = CuttableSocket;
