// Hermes has had these since React Native 0.74, but React Native's types do not declare them.
declare function atob(base64: string): string;
declare function btoa(binary: string): string;
