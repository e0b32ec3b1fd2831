// Hermes has had this since React Native 0.74, but React Native's types do not declare it.
declare function btoa(binary: string): string;
