import encodeQR from 'qr';
import {useMemo} from 'react';
import Svg, {Path} from 'react-native-svg';

export interface QrCodeProps {
  text: string;
  side: number;
  color: string;
  label: string;
}

/** The least that the package gives. */
const EDGE = 1;

/** A QR code without its quiet edge, which is the owner's to leave. */
export const QrCode = ({text, side, color, label}: QrCodeProps) => {
  const {size, path} = useMemo(() => {
    const rows = encodeQR(text, 'raw', {border: EDGE});
    const squares = rows.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : [])));
    return {size: rows.length - 2 * EDGE, path: squares.join('')};
  }, [text]);
  return (
    <Svg role="img" aria-label={label} width={side} height={side} viewBox={`${EDGE} ${EDGE} ${size} ${size}`}>
      <Path d={path} fill={color} />
    </Svg>
  );
};
