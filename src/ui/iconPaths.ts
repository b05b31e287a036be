import type { LucideIcon, LucideIconData } from 'lucide-react'

type Path = { d: string; fill?: string }

/** A page shows a hundred icons, so each is one path where Lucide's own component draws up to seven elements. */
export function iconPaths(icon: LucideIcon): Path[] {
  const shapes = (icon as unknown as Component).render({}, null).props.icon.node
  const strokes = shapes.filter(([, { fill }]) => !fill).map(outline)
  const filled = shapes
    .filter(([, { fill }]) => fill)
    .map(shape => ({ d: outline(shape), fill: String(shape[1].fill) }))
  // A path that starts with "m" counts from the corner.
  return [{ d: strokes.join('M0 0') }, ...filled]
}

/** Lucide's component gives its drawing to another one. */
type Component = { render(props: object, ref: null): { props: { icon: LucideIconData } } }

function outline([name, attributes]: LucideIconData['node'][number]): string {
  if (name === 'path') return String(attributes.d)
  const of = (attribute: string, other = 0) => Number(attributes[attribute as 'x'] ?? other)
  if (name === 'line') return `M${of('x1')} ${of('y1')}L${of('x2')} ${of('y2')}`
  if (name === 'polyline') return `M${attributes.points}`
  if (name === 'circle') return oval(of('cx'), of('cy'), of('r'), of('r'))
  if (name === 'ellipse') return oval(of('cx'), of('cy'), of('rx'), of('ry'))
  const [width, height, rx] = [of('width'), of('height'), of('rx', of('ry'))]
  const ry = of('ry', rx)
  const corner = (x: number, y: number) => `a${rx} ${ry} 0 0 1 ${x} ${y}`
  return (
    `M${of('x') + rx} ${of('y')}h${width - 2 * rx}${corner(rx, ry)}v${height - 2 * ry}${corner(-rx, ry)}` +
    `h${2 * rx - width}${corner(-rx, -ry)}v${2 * ry - height}${corner(rx, -ry)}z`
  )
}

function oval(cx: number, cy: number, rx: number, ry: number): string {
  return `M${cx - rx} ${cy}a${rx} ${ry} 0 1 0 ${2 * rx} 0a${rx} ${ry} 0 1 0 ${-2 * rx} 0z`
}
