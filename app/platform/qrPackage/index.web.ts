// To be imported when a code is written or read. Both in one piece: what two pieces share comes with the first load.

export {default as encodeQR} from 'qr';
export {BarcodeDetector} from 'qr/decode.js';
