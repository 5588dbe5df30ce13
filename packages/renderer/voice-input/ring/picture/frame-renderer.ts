/** Draws the frames of a clip onto a square canvas. */
export interface RingFrameRenderer {
  resize(cssSize: number, devicePixelRatio: number): void
  /** Returns false when the video has no frame to draw. */
  drawFrame(video: HTMLVideoElement): boolean
  dispose(): void
}

const MAX_PIXEL_RATIO = 3

/**
 * The part of a frame that is shown. A video has no transparency, so the upper half of each frame holds the colours,
 * already multiplied with the opacity, and the lower half the opacity.
 */
export const RING_CROP = { uMin: 0.0625, vMin: 0.03125, uSpan: 0.875, vSpan: 0.4375, fallbackHeightRatio: 1 } as const

const VERTEX_SHADER = `#version 300 es
out vec2 place;
void main() {
  vec2 corner = vec2((gl_VertexID << 1) & 2, gl_VertexID & 2);
  place = vec2(corner.x, 1.0 - corner.y);
  gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0);
}`

const FRAGMENT_SHADER = `#version 300 es
precision highp float;
uniform sampler2D uFrame;
uniform vec4 uCrop;
in vec2 place;
out vec4 pixel;
void main() {
  vec2 at = uCrop.xy + place * uCrop.zw;
  // Compression leaves a little noise around full and no opacity.
  float opacity = clamp((texture(uFrame, at + vec2(0.0, 0.5)).g - 0.03) / 0.94, 0.0, 1.0);
  pixel = vec4(min(texture(uFrame, at).rgb, opacity), opacity);
}`

function compileShader(gl: WebGL2RenderingContext, type: GLenum, source: string): WebGLShader | null {
  const shader = gl.createShader(type)
  if (shader === null) return null
  gl.shaderSource(shader, source)
  gl.compileShader(shader)
  if (gl.getShaderParameter(shader, gl.COMPILE_STATUS)) return shader
  gl.deleteShader(shader)
  return null
}

function compileRingFrameProgram(gl: WebGL2RenderingContext): WebGLProgram | null {
  const vertex = compileShader(gl, gl.VERTEX_SHADER, VERTEX_SHADER)
  const fragment = compileShader(gl, gl.FRAGMENT_SHADER, FRAGMENT_SHADER)
  const program = vertex && fragment && gl.createProgram()
  if (program) {
    gl.attachShader(program, vertex)
    gl.attachShader(program, fragment)
    gl.linkProgram(program)
  }
  gl.deleteShader(vertex)
  gl.deleteShader(fragment)
  if (program && gl.getProgramParameter(program, gl.LINK_STATUS)) return program
  gl.deleteProgram(program)
  return null
}

function getContext(canvas: HTMLCanvasElement): WebGL2RenderingContext | null {
  if (typeof WebGL2RenderingContext === 'undefined') return null
  try {
    return canvas.getContext('webgl2', {
      alpha: true,
      antialias: false,
      depth: false,
      stencil: false,
      premultipliedAlpha: true,
      // The last frame stays on the canvas without being drawn again.
      preserveDrawingBuffer: true,
    })
  } catch {
    // The still picture serves as well.
    return null
  }
}

/** Returns null where the page cannot draw with WebGL2. */
export function createRingFrameRenderer(canvas: HTMLCanvasElement): RingFrameRenderer | null {
  const gl = getContext(canvas)
  if (gl === null) return null
  const program = compileRingFrameProgram(gl)
  const texture = gl.createTexture()
  const vertexArray = gl.createVertexArray()
  let isDisposed = false

  function free(context: WebGL2RenderingContext): void {
    context.deleteTexture(texture)
    context.deleteVertexArray(vertexArray)
    context.deleteProgram(program)
  }
  if (program === null || texture === null || vertexArray === null) {
    free(gl)
    return null
  }

  gl.bindVertexArray(vertexArray)
  // biome-ignore lint/correctness/useHookAtTopLevel: a call of WebGL, not a hook
  gl.useProgram(program)
  gl.uniform1i(gl.getUniformLocation(program, 'uFrame'), 0)
  const { uMin, vMin, uSpan, vSpan } = RING_CROP
  gl.uniform4f(gl.getUniformLocation(program, 'uCrop'), uMin, vMin, uSpan, vSpan)
  gl.activeTexture(gl.TEXTURE0)
  gl.bindTexture(gl.TEXTURE_2D, texture)
  gl.pixelStorei(gl.UNPACK_FLIP_Y_WEBGL, false)
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE)
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE)
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.LINEAR)
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR_MIPMAP_LINEAR)
  gl.clearColor(0, 0, 0, 0)

  return {
    resize(cssSize, devicePixelRatio) {
      if (isDisposed || gl.isContextLost()) return
      const ratio = Math.min(MAX_PIXEL_RATIO, Math.max(1, devicePixelRatio))
      const edge = Math.max(1, Math.round(cssSize * ratio))
      if (canvas.width !== edge) canvas.width = edge
      if (canvas.height !== edge) canvas.height = edge
      gl.viewport(0, 0, edge, edge)
    },
    drawFrame(video) {
      const hasFrame =
        video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA && video.videoWidth * video.videoHeight > 0
      if (isDisposed || gl.isContextLost() || !hasFrame) return false
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, video)
      gl.generateMipmap(gl.TEXTURE_2D)
      gl.clear(gl.COLOR_BUFFER_BIT)
      gl.drawArrays(gl.TRIANGLES, 0, 3)
      return true
    },
    dispose() {
      if (isDisposed) return
      isDisposed = true
      if (!gl.isContextLost()) free(gl)
    },
  }
}
