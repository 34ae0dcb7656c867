import Svg, {Path} from 'react-native-svg';

/** The least that the package gives. */
const EDGE = 1;

export type QrDrawing = Awaited<ReturnType<typeof drawCode>>;

/** A QR code without its quiet edge, which is the owner's to leave. */
export async function drawCode(text: string) {
  const {encodeQR} = await import('../../../platform/qrPackage');
  const rows = encodeQR(text, 'raw', {border: EDGE});
  const squares = rows.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : [])));
  return {size: rows.length - 2 * EDGE, path: squares.join('')};
}

interface QrCodeProps {
  drawing: QrDrawing;
  side: number;
  color: string;
  label: string;
}

export const QrCode = ({drawing: {size, path}, side, color, label}: QrCodeProps) => (
  <Svg role="img" aria-label={label} width={side} height={side} viewBox={`${EDGE} ${EDGE} ${size} ${size}`}>
    <Path d={path} fill={color} />
  </Svg>
);
