// Conditions. Every node is worked out in every scan, so that edges are seen and the drawing shows true states.
import { isReal } from './devices'
import { Logic, Node } from './program'
import { Dialect, dialect, isFirstScan } from './state'

export function flow(node: Node, power: bool): bool {
  node.powerIn = power
  const out = passes(node, power)
  node.powerOut = out
  return out
}

/** The first scan of a Siemens PLC only notes what is on: a switch that is closed as power comes makes no edge. */
function seesEdges(): bool {
  return !isFirstScan || dialect != Dialect.Siemens
}

function passes(node: Node, power: bool): bool {
  if (node.kind == Logic.Series) {
    for (let child: Node | null = node.first; child; child = child!.next) power = flow(child, power)
    return power
  }
  if (node.kind == Logic.Parallel) {
    let any = false
    for (let child: Node | null = node.first; child; child = child!.next) any = flow(child, power) || any
    return any
  }
  if (node.kind >= Logic.PowerRise) {
    const was = node.wasOn
    node.wasOn = power
    if (node.kind == Logic.Invert) return !power
    return seesEdges() && (node.kind == Logic.PowerRise ? power && !was : !power && was)
  }
  return closed(node) && power
}

function closed(node: Node): bool {
  if (node.kind >= Logic.Greater) {
    return isReal(node.left) || isReal(node.right)
      ? compare<f64>(node.kind, node.left.real, node.right.real)
      : compare<i32>(node.kind, node.left.number, node.right.number)
  }
  const on = node.left.on
  const was = node.wasOn
  node.wasOn = on
  switch (node.kind) {
    case Logic.Open:
      return on
    case Logic.Closed:
      return !on
    case Logic.Rising:
      return on && !was && seesEdges()
    default:
      return !on && was
  }
}

function compare<T>(kind: Logic, left: T, right: T): bool {
  switch (kind) {
    case Logic.Greater:
      return left > right
    case Logic.GreaterEqual:
      return left >= right
    case Logic.Equal:
      return left == right
    case Logic.Less:
      return left < right
    case Logic.LessEqual:
      return left <= right
    default:
      return left != right
  }
}
