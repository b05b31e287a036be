import { useMemo } from 'react'
import type { QrMatrix } from '../common/qrMatrix'

/** The dark modules of a QR code. What lies below shows through as the light ones: a scanner needs it to be white. */
export function QrModulePainter({ matrix, label }: { matrix: QrMatrix; label: string }) {
  const path = useMemo(() => darkModules(matrix), [matrix])
  return (
    <svg
      role="img"
      aria-label={label}
      className="size-full"
      viewBox={`0 0 ${matrix.moduleCount} ${matrix.moduleCount}`}
      preserveAspectRatio="xMinYMin"
      shapeRendering="crispEdges"
    >
      <path d={path} fill="#111111" />
    </svg>
  )
}

function darkModules({ moduleCount, isDark }: QrMatrix): string {
  let path = ''
  for (let row = 0; row < moduleCount; row++) {
    for (let column = 0; column < moduleCount; column++) {
      if (isDark(row, column)) path += `M${column} ${row}h1v1h-1z`
    }
  }
  return path
}
