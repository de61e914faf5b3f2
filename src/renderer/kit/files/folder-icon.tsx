/*
 * Draws a folder, open or closed, styled along with the file icons.
 */
import { Folder, FolderOpen } from 'lucide-react'
import './file-icon.css'

export function FolderIcon({ isOpen = false }: { isOpen?: boolean }) {
  const Icon = isOpen ? FolderOpen : Folder
  return <Icon className="file-icon folder-icon" />
}
