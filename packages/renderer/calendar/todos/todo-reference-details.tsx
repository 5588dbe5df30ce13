export default function TodoReferenceDetails(_props: { token: string; todoId: string; onClose: () => void }) {
  return null
}
