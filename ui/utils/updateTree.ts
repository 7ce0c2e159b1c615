const isSameTag = (one: Node, other: Node): boolean =>
  one instanceof Element &&
  other instanceof Element &&
  one.nodeName === other.nodeName &&
  one.attributes.length === other.attributes.length &&
  [...one.attributes].every(({ name, value }) => other.getAttribute(name) === value)

/**
 * Changes `tree` into `wanted`, whose nodes it takes over. Equal nodes are left alone, which keeps the selection, the
 * focus and loaded images.
 */
export function updateTree(tree: Node, wanted: Node): void {
  const nodes = [...wanted.childNodes]
  for (const [place, node] of nodes.entries()) {
    const old = tree.childNodes[place]
    if (!old) tree.appendChild(node)
    else if (old.isEqualNode(node)) continue
    else if (isSameTag(old, node)) updateTree(old, node)
    else if (old instanceof Text && node instanceof Text && node.data.startsWith(old.data))
      old.appendData(node.data.slice(old.data.length))
    else tree.replaceChild(node, old)
  }
  while (tree.childNodes.length > nodes.length) tree.lastChild?.remove()
}
